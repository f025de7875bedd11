import { computed, shallowReactive } from 'vue'
import { getUserMedia } from '@/phone/media/userMedia'

/** Suppression and gain control take long notes for noise. */
const SOUND = { echoCancellation: true, noiseSuppression: false, autoGainControl: false }
export type Kind = 'audio' | 'video'
export type Tracks = { [K in Kind]?: MediaStreamTrack }

/** Fewer points for everybody once there are many pictures to send. */
const pictureFor = (people: number) =>
  people > 5
    ? { width: 160, height: 120, frameRate: 5 }
    : people > 2
      ? { width: 320, height: 240, frameRate: 12 }
      : { width: 640, height: 480, frameRate: 20 }

const NAMES = { audio: '麦克风', video: '摄像头' }
const TAKEN = (name: string) => `${name}正被其他应用占用，请关掉后再试`
/** Why a device doesn't open, by the browser's name for it. */
const REFUSALS: Record<string, (name: string) => string> = {
  NotAllowedError: (name) => `请允许使用${name}后再试`,
  NotReadableError: TAKEN,
  AbortError: TAKEN,
}
const TOLD_FOR = 6000

/** The microphone and camera of this page. `changed` hears of every new track, of none, and of one that is muted. */
export function ownMedia(changed: (kind: Kind) => void) {
  const tracks = shallowReactive<Tracks>({})
  /** Those from which nothing comes: a call rings, or another app has them. */
  const muted = shallowReactive(new Set<Kind>())
  /** Those that the phone has taken away. */
  const lost = new Set<Kind>()
  const refused = shallowReactive(new Map<Kind, string>())
  let telling: ReturnType<typeof setTimeout> | undefined
  let facingMode = 'user'
  let people = 2
  let isOpen = true

  function stop(kind: Kind) {
    tracks[kind]?.stop()
    tracks[kind] = undefined
    muted.delete(kind)
    refused.delete(kind)
  }
  function refuse(kind: Kind, { name }: Error) {
    refused.set(kind, REFUSALS[name]?.(NAMES[kind]) ?? `没有找到${NAMES[kind]}`)
    clearTimeout(telling)
    telling = setTimeout(() => refused.clear(), TOLD_FOR)
  }
  /** Without a device, or leave to use it, there is none; a room works without. */
  async function start(kind: Kind) {
    const wanted = kind === 'audio' ? { audio: SOUND } : { video: { facingMode, ...pictureFor(people) } }
    try {
      const [track] = (await getUserMedia(wanted)).getTracks()
      if (!isOpen) return track!.stop()
      // of a second tap meanwhile: nobody could turn it off any more
      stop(kind)
      tracks[kind] = track
      lost.delete(kind)
      lookAfter(kind, track!)
    } catch (error) {
      refuse(kind, error as Error)
    }
  }
  async function turn(kind: Kind, on: boolean) {
    stop(kind)
    if (on) await start(kind)
    changed(kind)
  }

  /** A call takes the microphone, and so does a headset that is pulled out. */
  function lookAfter(kind: Kind, track: MediaStreamTrack) {
    const noteMuted = () => {
      if (tracks[kind] !== track) return
      if (track.muted) muted.add(kind)
      else muted.delete(kind)
      changed(kind)
    }
    track.onmute = track.onunmute = noteMuted
    if (track.muted) muted.add(kind)
    track.onended = () => {
      if (tracks[kind] !== track) return
      lost.add(kind)
      stop(kind)
      changed(kind) // it may take a while
      void turn(kind, true)
    }
  }
  function takeBack() {
    if (!document.hidden) for (const kind of lost) void turn(kind, true)
  }
  document.addEventListener('visibilitychange', takeBack)

  return {
    tracks,
    sends: (kind: Kind) => !!tracks[kind] && !muted.has(kind),
    /** What the user has to know about them. */
    hint: computed(() => {
      if (muted.has('audio')) return '手机暂停了麦克风，对方现在听不到您'
      const [refusal] = refused.values()
      return refusal ?? (muted.has('video') ? '手机暂停了摄像头，对方现在看不到您' : '')
    }),
    start: () => Promise.all([start('audio'), start('video')]),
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
      document.removeEventListener('visibilitychange', takeBack)
      clearTimeout(telling)
      stop('audio')
      stop('video')
    },
  }
}
