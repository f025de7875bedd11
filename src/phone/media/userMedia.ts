/** Safari's; the library of types leaves it out. */
interface AudioSession {
  type: 'playback' | 'play-and-record'
}
const session = (globalThis.navigator as { audioSession?: AudioSession } | undefined)?.audioSession

const live = new Set<MediaStreamTrack>()
let opening = 0

/** An iPhone that is set to silent mutes every page that doesn't call itself a player. A player may not listen. */
function settle() {
  for (const track of live) if (track.readyState === 'ended') live.delete(track)
  if (session) session.type = opening || live.size ? 'play-and-record' : 'playback'
}
settle()

/** The browser's own call. Nobody else makes it, so that the phone is heard while no microphone is open. */
export async function getUserMedia(wanted: MediaStreamConstraints): Promise<MediaStream> {
  const listens = wanted.audio ? 1 : 0
  opening += listens
  settle()
  try {
    const stream = await navigator.mediaDevices.getUserMedia(wanted)
    stream.getAudioTracks().forEach(watch)
    return stream
  } finally {
    opening -= listens
    settle()
  }
}

function watch(track: MediaStreamTrack) {
  live.add(track)
  track.addEventListener('ended', settle)
  // which is no such event
  track.stop = () => {
    MediaStreamTrack.prototype.stop.call(track)
    settle()
  }
}
