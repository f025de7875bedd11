/** What the microphone gave within one window of 2048 samples; one comes every 1024. Numbers may be decimal texts. */
export interface DetectFrame {
  isDetectData: true
  /** End of the window: live in ms on the engine's clock, in a take's file in seconds from its start. */
  timeStr: string | number
  onset: object
  pitch: { pitchyinfast: { frequency: string | number; freqConfidence: string | number } }
  /** 0 to 100. */
  volume: string | number
}
