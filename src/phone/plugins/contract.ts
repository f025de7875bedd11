export interface Observed {
  setEventObserver(callbacks: Record<string, (answer: string) => void>): Promise<void>
}
export type Call<A extends unknown[] = [], R = void> = (...args: A) => Promise<R>
export interface TextFiles {
  openFile: Call<[path: string]>
  writeText: Call<[path: string, piece: string], boolean>
  closeFile: Call
  writeTextstrText2Write: Call<[path: string, text: string], boolean>
  readDecodeAsText: Call<[path: string], string>
  readAsText: Call<[path: string], string> // JSON {strText}
}
export interface Cipher {
  connectDecodeSte: Call<[piece: string]>
  decode: Call<[], string>
  decryptUseDESandKey: Call<[text: string, key: string], string>
}
export interface ResourceBundle {
  ResourceBundle: Call<[folder: string], string>
} // JSON of a ResourceList
export interface SoundEngine extends Observed {
  tolvDataInterface: string
  tolvDataAudioFile: string
  tolvDataFileAnalysis: string
  tolvDataAuthority: string
  StartMicroPhone: Call<[config: string]>
  CloseMicroPhone: Call
  GetMicphonePermission: Call
  StartOnsetDetector: Call<[switches: string]>
  StopOnsetDetector: Call
  StartPictchDetector: Call<[switches: string]>
  StopPictchDetector: Call
  StartVolumeDetector: Call
  StopVolumeDetector: Call
  StartSoundEngineRecordToMp3: Call<[path: string]>
  EndSoundEngineRecordToMp3: Call
  PauseSoundEngineRecordToMp3: Call
  ResumeSoundEngineRecordToMp3: Call
  StartSoundEngineRecordToWAV: Call<[path: string]>
  EndSoundEngineRecordToWAV: Call
  DetectorMp3File: Call<[paths: string]>
  DetectorWavFile: Call<[paths: string]>
}
export interface ScreenRecord extends Observed {
  tolvDataInterface: string
  GetRecordScreenPermission: Call
  StartRecordScreen: Call<[delayOrRecord: string, trans?: string]>
  EndRecordScreen: Call
  ShowVideoWithFrame: Call<[frame: string | object]>
  HiddenVideo: Call
  showBackCameraView: Call<[page: string]>
}
export interface RtcRoomParams {
  uid: string | number
  appId: string
  channel: string
  token: string
  boardRoomUUID: string
  roomObjectId: string
  buildVersion: string
  bmobUserId: string
  nickName?: string
  isVisitor?: 'isVisitor' | 'user'
  language?: string
  type?: 'showPPT'
}
export type EnterRoom = Call<[params: RtcRoomParams, callback?: (result: { index: string }) => void]>
export interface VideoRoom {
  show: EnterRoom
  showOnetoN: EnterRoom
  showRecordVideo: EnterRoom
  showMore: EnterRoom
  showMonitor: Call<[params: { uid: string; token: string; channel: string; appId: string }]>
}
export interface PluginTable {
  tolvSoundEngine: SoundEngine
  tolvSoundfontWriteRead: TextFiles
  tolvCryptor: Cipher
  tolvScreenRecord: ScreenRecord
  tolvResourceBundle: ResourceBundle
  rtcsdk: VideoRoom
}
export interface Plugins {
  create<N extends keyof PluginTable>(name: N): Promise<PluginTable[N]>
  register<N extends keyof PluginTable>(name: N, make: () => PluginTable[N]): void
}
