import { onScopeDispose, ref, type Ref, watch, watchEffect } from 'vue'
import { pause } from '@/data/pause'
import type { Somebody } from '@/data/rooms'
import { request } from '@/phone'
import type { Tracks } from './ownMedia'
import { paint } from './paint'

/** How long a piece of film is. */
const PIECE = 4000
const AGAIN_AFTER = 1000
/** Nobody waits longer for the last pieces when none arrives. */
const PATIENCE = 10_000
/** An iPhone plays only the first two; WebM has no length. */
const TYPES = ['video/mp4;codecs=avc1.42E01E,mp4a.40.2', 'video/mp4;codecs=avc1.42E01E,opus', 'video/mp4', 'video/webm']

interface Room {
  seat: string
  people: Ref<Somebody[]>
  own: Tracks
  streams: Map<string, MediaStream>
}

/** Lessons in a row overlap: nobody is in the film of another one. */
const castOf = (people: Somebody[], name = '') =>
  people.filter(({ lessons }) => !lessons.length || lessons.includes(name))

/** Films the room as it looks and sounds here, from the moment two people are in it: each lesson by itself. */
export function useFilm(room: Room) {
  /** The lesson to film, or the room itself (""). */
  const wanted = ref<string>()
  const isRunning = ref(false)
  const films = new Map<string, ReturnType<typeof shoot>>()

  const areTwo = () => castOf(room.people.value, wanted.value).filter(({ isLost }) => !isLost).length > 1
  watch([wanted, areTwo], ([name, isReady]) => {
    for (const [other, film] of films) if (other !== name) void film.finish()
    if (name !== undefined && isReady && !films.has(name)) films.set(name, shoot(room, name))
    isRunning.value = name !== undefined && films.has(name)
  })
  function close() {
    wanted.value = undefined
    for (const film of films.values()) film.close()
    films.clear()
  }
  onScopeDispose(close)
  return {
    close,
    isRunning,
    shoot: (name: string | undefined) => (wanted.value = name),
    /** Resolves when the last pieces have arrived. */
    finish: () => Promise.all([...films.values()].map((film) => film.finish())),
  }
}

function shoot({ seat, people, own, streams }: Room, name: string) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 })
  const cast = () => castOf(people.value, name)
  const painting = setInterval(() => paint(canvas, cast()), 100)
  const sound = mixed(() =>
    [own.audio ?? [], ...cast().map(({ id }) => streams.get(id)?.getAudioTracks() ?? [])].flat(),
  )
  const mimeType = TYPES.find((type) => MediaRecorder.isTypeSupported(type)) ?? ''
  // Chromium hands over a piece of MP4 only where a key picture begins; the built-in types don't know the setting yet
  const options: MediaRecorderOptions & { videoKeyFrameIntervalDuration: number } = {
    mimeType,
    videoBitsPerSecond: 200_000,
    audioBitsPerSecond: 64_000,
    videoKeyFrameIntervalDuration: PIECE,
  }
  const recorder = new MediaRecorder(
    new MediaStream([...canvas.captureStream(10).getVideoTracks(), ...sound.stream.getAudioTracks()]),
    options,
  )
  const upload = uploadTo(`/rooms/film?seat=${seat}&film=${name}&kind=${mimeType.includes('webm') ? 'webm' : 'mp4'}`)
  recorder.ondataavailable = ({ data }) => upload.add(data)
  recorder.start(PIECE)

  const stopped = new Promise<void>((resolve) => {
    recorder.onstop = () => {
      clearInterval(painting)
      sound.close()
      resolve()
    }
  })
  const stop = () => recorder.state !== 'inactive' && recorder.stop()

  return {
    async finish() {
      stop()
      await stopped
      await upload.done()
    },
    close() {
      upload.close()
      stop()
    },
  }
}

/** All voices as one, whoever comes and goes. */
function mixed(tracks: () => MediaStreamTrack[]) {
  const audio = new AudioContext()
  const mix = audio.createMediaStreamDestination()
  const sources = new Map<MediaStreamTrack, MediaStreamAudioSourceNode>()
  const stop = watchEffect(() => {
    const all = tracks()
    for (const track of all)
      if (!sources.has(track)) sources.set(track, audio.createMediaStreamSource(new MediaStream([track])))
    for (const [track, source] of sources)
      if (all.includes(track)) source.connect(mix)
      else source.disconnect()
  })
  return {
    stream: mix.stream,
    close() {
      stop()
      void audio.close()
    },
  }
}

/** Sends pieces in their order, each until it has arrived. The server answers how much is there. */
function uploadTo(address: string) {
  let size = 0
  let isClosed = false
  let last = Promise.resolve()

  async function send(piece: Blob) {
    while (!isClosed) {
      const sent = { url: `${address}&at=${size}`, method: 'POST', data: piece, send: 'bytes', timeout: 0 } as const
      const answer = await request(sent).catch(() => undefined)
      if (answer?.status === 200) {
        size = (answer.data as { size: number }).size
        return
      }
      await pause(AGAIN_AFTER)
    }
  }
  return {
    add: (piece: Blob) => void (last = last.then(() => (piece.size ? send(piece) : undefined))),
    /** Also when nothing gets through any more. */
    async done() {
      for (let before = -1; size > before;) {
        before = size
        await Promise.race([last, pause(PATIENCE)])
      }
    },
    close: () => (isClosed = true),
  }
}
