/*
 * Keeps a list of tracks and the current index over a single player, and tells all watchers the
 * whole state at each change. Commands go to the player; its events come back through `tell`,
 * which also remembers whether sound is playing.
 */
import type { AudioPlayer, PlayList, Track } from './contract'

type Watcher = Parameters<PlayList['watch']>[1]

export function createPlayList(player: AudioPlayer, { autoplay = false } = {}): PlayList {
  const watchers = new Map<string, Watcher>()
  let tracks: Track[] = []
  let index = 0
  let sounding = false

  function tell(now = sounding) {
    sounding = now
    const { currentTime, duration } = player
    const state = { tracks, index, paused: !sounding, currentTime, duration }
    // Runs over a copy, so a watcher may add or remove watchers meanwhile.
    for (const run of [...watchers.values()]) run(state)
  }

  function show(next: number) {
    index = next
    // An index without a track empties the player.
    player.src = tracks[next]?.source ?? ''
    tell(false)
  }

  function play(next: number) {
    // The current track is not loaded again, so playing it resumes where it paused.
    if (next !== index) show(next)
    player.play().catch(() => {}) // the player's events tell
  }

  // a sound that cannot be loaded counts as started, but never moves on
  player.on('timeupdate', () => tell(!player.paused))
  player.on('pause', () => tell(false))
  player.on('error', () => tell(false))

  return {
    set(next) {
      tracks = next
      show(0)
    },
    choose(next) {
      if (next === index) return
      // `sounding` has to be read before `show`, which sets it to false.
      if (autoplay && sounding) play(next)
      else show(next)
    },
    play,
    pause: () => player.pause(),
    stop: () => player.stop(),
    seek: (seconds) => player.seek(seconds),
    watch: (key, run) => void watchers.set(key, run),
    unwatch: (key) => void watchers.delete(key),
  }
}
