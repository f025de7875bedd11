/** The first that the browser can write. An `mp4` plays on every phone. */
const KINDS = [
  ['mp4', 'video/mp4;codecs="avc1.42E01F,mp4a.40.2"'],
  ['webm', 'video/webm'],
] as const

export interface Film {
  readonly ending: string
  /** The whole film; rejects when it had not begun yet. */
  finish(): Promise<Blob>
}

/** Films the tab after `delay` ms. The microphone goes onto the tab's own sound track: a browser records no second one. */
export function film(tab: MediaStream, microphone: Promise<MediaStream | undefined>, delay: number): Film {
  const sound = new AudioContext()
  const track = sound.createMediaStreamDestination()
  const hear = (stream?: MediaStream) => {
    if (stream?.getAudioTracks().length) sound.createMediaStreamSource(stream).connect(track)
  }
  hear(tab)
  void microphone.then(hear)

  const [picture] = tab.getVideoTracks()
  const [ending, mimeType] = KINDS.find(([, type]) => MediaRecorder.isTypeSupported(type)) ?? KINDS[1]
  const recorder = new MediaRecorder(new MediaStream([picture!, ...track.stream.getTracks()]), { mimeType })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => pieces.push(data)
  const stopped = new Promise((resolve) => (recorder.onstop = resolve))
  const stop = () => recorder.state !== 'inactive' && recorder.stop()
  // else the sound would go on over a still picture
  picture!.addEventListener('ended', stop)

  let begun = false
  const beginning = setTimeout(() => {
    recorder.start()
    begun = true
  }, delay)

  return {
    ending,
    async finish() {
      clearTimeout(beginning)
      stop()
      if (begun) await stopped
      void sound.close()
      stopStream(await microphone)
      if (!begun) throw new Error('the film had not begun')
      return new Blob(pieces, { type: mimeType })
    },
  }
}

export const stopStream = (stream?: MediaStream) => stream?.getTracks().forEach((track) => track.stop())
