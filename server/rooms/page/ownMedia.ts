import { shallowReactive } from 'vue'

/** Suppression and gain control take long notes for noise. */
const SOUND = { echoCancellation: true, noiseSuppression: false, autoGainControl: false }
export type Kind = 'audio' | 'video'
export type Tracks = { [K in Kind]?: MediaStreamTrack }

/** Safari's; the library of types leaves it out. The app beside this page is a player, and a player may not listen. */
const session = (navigator as { audioSession?: { type: 'playback' | 'play-and-record' } }).audioSession

/** Fewer points for everybody once there are many pictures to send. */
const pictureFor = (people: number) =>
  people > 5
    ? { width: 160, height: 120, frameRate: 5 }
    : people > 2
      ? { width: 320, height: 240, frameRate: 12 }
      : { width: 640, height: 480, frameRate: 20 }

/** The microphone and camera of this page. `changed` hears of every new track, and of none. */
export function ownMedia(changed: (kind: Kind, track?: MediaStreamTrack) => void) {
  const tracks = shallowReactive<Tracks>({})
  let facingMode = 'user'
  let people = 2
  let isOpen = true

  function stop(kind: Kind) {
    tracks[kind]?.stop()
    tracks[kind] = undefined
  }
  /** Without a device, or leave to use it, there is none; a room works without. */
  async function start(kind: Kind) {
    const wanted = kind === 'audio' ? { audio: SOUND } : { video: { facingMode, ...pictureFor(people) } }
    const stream = await navigator.mediaDevices?.getUserMedia(wanted).catch(() => undefined)
    const [track] = stream?.getTracks() ?? []
    if (!isOpen) return track?.stop()
    // of a second tap meanwhile: nobody could turn it off any more
    stop(kind)
    tracks[kind] = track
  }
  async function turn(kind: Kind, on: boolean) {
    stop(kind)
    if (on) await start(kind)
    changed(kind, tracks[kind])
  }

  return {
    tracks,
    start() {
      if (session) session.type = 'play-and-record'
      return Promise.all([start('audio'), start('video')])
    },
    toggle: (kind: Kind) => turn(kind, !tracks[kind]),
    async turnRound() {
      facingMode = facingMode === 'user' ? 'environment' : 'user'
      await turn('video', true)
    },
    fitTo(count: number) {
      const [before, wanted] = [pictureFor(people), pictureFor(count)]
      people = count
      if (before.width !== wanted.width) void tracks.video?.applyConstraints(wanted).catch(() => {})
    },
    close() {
      isOpen = false
      stop('audio')
      stop('video')
      if (session) session.type = 'playback'
    },
  }
}
export type OwnMedia = ReturnType<typeof ownMedia>
