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

interface Options {
  /** In ms. */
  delay: number
  /** Goes onto the picture's own sound track: a browser records no second one. */
  microphone?: Promise<MediaStream | undefined>
  /** Of the picture; the browser's own choice makes large files. */
  bitsPerSecond?: number
}

/** Films a tab, or what the camera sees. */
export function film(source: MediaStream, { delay, microphone, bitsPerSecond }: Options): Film {
  const sound = new AudioContext()
  const track = sound.createMediaStreamDestination()
  const hear = (stream?: MediaStream) => {
    if (stream?.getAudioTracks().length) sound.createMediaStreamSource(stream).connect(track)
  }
  hear(source)
  void microphone?.then((stream) => {
    hear(stream)
    restInBackground(stream)
  })

  const [picture] = source.getVideoTracks()
  const [ending, mimeType] = KINDS.find(([, type]) => MediaRecorder.isTypeSupported(type)) ?? KINDS[1]
  const recorder = new MediaRecorder(new MediaStream([picture!, ...track.stream.getTracks()]), {
    mimeType,
    videoBitsPerSecond: bitsPerSecond,
  })
  const pieces: Blob[] = []
  recorder.ondataavailable = ({ data }) => pieces.push(data)
  const stopped = new Promise((resolve) => (recorder.onstop = resolve))
  const stop = () => recorder.state !== 'inactive' && recorder.stop()
  // else the sound would go on over a still picture
  picture!.addEventListener('ended', stop)

  /** What happens while the app is in the background is no part of the film. */
  const follow = () => {
    if (document.hidden && recorder.state === 'recording') recorder.pause()
    if (!document.hidden && recorder.state === 'paused') recorder.resume()
  }
  document.addEventListener('visibilitychange', follow)

  let begun = false
  const beginning = setTimeout(() => {
    recorder.start()
    begun = true
    follow()
  }, delay)

  return {
    ending,
    async finish() {
      clearTimeout(beginning)
      document.removeEventListener('visibilitychange', follow)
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

/** Whoever leaves the app for a call is neither seen nor heard until they are back. */
export function restInBackground(stream?: MediaStream) {
  const follow = () => {
    if (!stream?.active) return document.removeEventListener('visibilitychange', follow)
    for (const track of stream.getTracks()) track.enabled = !document.hidden
  }
  document.addEventListener('visibilitychange', follow)
  follow()
}
