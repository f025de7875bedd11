import { computed, onScopeDispose, ref, type Ref, watch } from 'vue'
import type { Somebody } from '../messages'
import type { Tracks } from './ownMedia'
import { paint } from './paint'

/** How long a piece of film is. */
const PIECE = 4000
const AGAIN_AFTER = 1000
/** Nobody waits longer for the last pieces. */
const PATIENCE = 10_000
/** An iPhone plays only the first two; WebM has no length. */
const TYPES = ['video/mp4;codecs=avc1.42E01E,mp4a.40.2', 'video/mp4;codecs=avc1.42E01E,opus', 'video/mp4', 'video/webm']

const wait = (ms: number) => new Promise((resolve) => setTimeout(resolve, ms))

interface Room {
  seat: string
  people: Ref<Somebody[]>
  own: Tracks
  streams: Map<string, MediaStream>
}

/** Films the room as it looks and sounds here, from the moment two people are in it. */
export function useFilm(room: Room) {
  const isAllowed = ref(false)
  const isWanted = computed(() => isAllowed.value && room.people.value.length > 1)
  let film: ReturnType<typeof shoot> | undefined

  watch(isWanted, (wanted) => {
    if (wanted) film ??= shoot(room)
  })
  function close() {
    isAllowed.value = false
    film?.close()
    film = undefined
  }
  onScopeDispose(close)
  return {
    close,
    allow: (allowed: boolean) => (isAllowed.value = allowed),
    /** Resolves when the last piece has arrived. */
    finish: async () => film?.finish(),
  }
}

function shoot({ seat, people, own, streams }: Room) {
  const canvas = Object.assign(document.createElement('canvas'), { width: 640, height: 360 })
  const painting = setInterval(() => paint(canvas, people.value), 100)
  const sound = mixed(() => [own.audio, ...[...streams.values()].flatMap((stream) => stream.getAudioTracks())])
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
  const upload = uploadTo(`/rooms/film?seat=${seat}&kind=${mimeType.includes('webm') ? 'webm' : 'mp4'}`)
  recorder.ondataavailable = ({ data }) => upload.add(data)
  recorder.start(PIECE)

  return {
    async finish() {
      const stopped = new Promise((resolve) => (recorder.onstop = resolve))
      recorder.stop()
      await stopped
      await Promise.race([upload.done(), wait(PATIENCE)])
    },
    close() {
      upload.close()
      if (recorder.state !== 'inactive') recorder.stop()
      clearInterval(painting)
      sound.close()
    },
  }
}

/** All voices as one, whoever comes and goes. */
function mixed(tracks: () => (MediaStreamTrack | undefined)[]) {
  const audio = new AudioContext()
  const mix = audio.createMediaStreamDestination()
  let sources: MediaStreamAudioSourceNode[] = []
  const stop = watch(
    tracks,
    (all) => {
      for (const source of sources) source.disconnect()
      sources = all.flatMap((track) => (track ? [audio.createMediaStreamSource(new MediaStream([track]))] : []))
      for (const source of sources) source.connect(mix)
    },
    { immediate: true },
  )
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
      const body = piece.slice(0, piece.size, 'application/octet-stream')
      const answer = await fetch(`${address}&at=${size}`, { method: 'POST', body }).catch(() => undefined)
      if (answer?.ok) {
        size = (await answer.json()).size
        return
      }
      await wait(AGAIN_AFTER)
    }
  }
  return {
    add: (piece: Blob) => void (last = last.then(() => (piece.size ? send(piece) : undefined))),
    done: () => last,
    close: () => (isClosed = true),
  }
}
