/*
 * Wraps one audio element whose source may be a file path that needs time to become an address.
 * Loading, playing and pausing can therefore overlap: `source` tells whether an address is still
 * wanted, and `asked` whether a play request is still the latest. Closing empties the element and
 * removes all listeners through one abort signal.
 */
import { phoneError } from '../error'
import type { Files } from '../files/contract'
import type { AudioOptions, AudioPlayer } from './contract'
import { addressOf } from './source'

export function createPlayer(files: Files, ended: AbortSignal, options: AudioOptions = {}): AudioPlayer {
  const audio = new Audio()
  audio.loop = options.loop ?? false
  audio.volume = options.volume ?? 1

  let source = ''
  let loaded = Promise.resolve()
  // a file's address comes later than the call: only what was asked last may still happen then
  let asked = 0
  // True from the call of `play` until it settles or is overtaken, so `paused` is already false
  // while the address is awaited.
  let starting = false

  function load(next: string) {
    // Pausing also moves `asked` on, which cancels a `play` that still waits for the former
    // source.
    pause()
    audio.removeAttribute('src')
    source = next
    if (!next) return audio.load() // lets go of the old sound
    loaded = addressOf(files, next).then((address) => {
      if (source === next) audio.src = address
    })
    loaded.catch(() => {
      // A failed address is reported like a failed load, so listeners need only the one `error`
      // event. `play` still sees the rejection, as it awaits `loaded` itself.
      if (source === next) audio.dispatchEvent(new Event('error'))
    })
  }

  async function play() {
    if (audio.error) load(source)
    // Taken after the reload above, because `load` moves `asked` on and would cancel this very
    // call.
    const mine = ++asked
    starting = true
    try {
      if (!source) throw phoneError('missing', 'nothing to play')
      await loaded
      if (mine !== asked) throw phoneError('cancelled')
      await audio.play()
      if (options.backgroundControl) showControls(options)
    } catch (error) {
      throw readable(error)
    } finally {
      // An overtaken call must leave the flag to the newer one.
      if (mine === asked) starting = false
    }
  }

  function pause() {
    asked++
    starting = false
    audio.pause()
  }

  function close() {
    load('')
    removals.abort()
  }

  const removals = new AbortController()
  ended.addEventListener('abort', close, { signal: removals.signal })

  const player: AudioPlayer = {
    get src() {
      return source
    },
    set src(next) {
      load(next)
    },
    get paused() {
      return audio.paused && !starting
    },
    get currentTime() {
      return audio.currentTime
    },
    get duration() {
      // The duration is NaN until the metadata is there; callers get 0 instead.
      return audio.duration || 0
    },
    play,
    pause,
    seek(seconds) {
      audio.currentTime = seconds
    },
    stop() {
      pause()
      audio.currentTime = 0
    },
    close,
    on(event, run) {
      // A wrapper for each call keeps the event from `run`, and lets the same function be
      // registered twice and removed singly.
      const heard = () => run()
      audio.addEventListener(event, heard, { signal: removals.signal })
      return () => audio.removeEventListener(event, heard)
    },
  }
  load(options.src ?? '')
  // With nothing loaded yet, the element keeps this time and starts there once it can.
  if (options.startTime) player.seek(options.startTime)
  if (options.autoplay) play().catch(() => {})
  return player
}

function readable(error: unknown) {
  const { name, message } = error as Error
  // The browser rejects a pending `play` so when a pause or a new load interrupts it.
  if (name === 'AbortError') return phoneError('cancelled', message)
  if (name === 'NotAllowedError') return phoneError('refused', message)
  return name === 'PhoneError' ? error : phoneError('failed', message)
}

function showControls({ title, singer, epname, coverImgUrl }: AudioOptions) {
  const artwork = coverImgUrl ? [{ src: coverImgUrl }] : []
  navigator.mediaSession.metadata = new MediaMetadata({ title, artist: singer, album: epname, artwork })
}
