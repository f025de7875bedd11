/*
 * Follows the audio session type through overlapping, video-only and refused requests, with a fake
 * browser in place of the real one.
 */
import { afterEach, expect, it, vi } from 'vitest'

class Track extends EventTarget {
  readyState = 'live'
  stop() {
    this.readyState = 'ended'
  }
}
afterEach(() => vi.unstubAllGlobals())

it('calls the app a player whenever no microphone is open, so that a silent iPhone lets it sound', async () => {
  const audioSession = { type: 'auto' }
  const types: string[] = []
  const ask = vi.fn(async ({ audio }: MediaStreamConstraints) => {
    // Notes the type at the moment of asking, since it must be switched before the browser is
    // called.
    types.push(audioSession.type)
    const tracks = audio ? [new Track()] : []
    return { getAudioTracks: () => tracks }
  })
  vi.stubGlobal('MediaStreamTrack', Track)
  vi.stubGlobal('navigator', { audioSession, mediaDevices: { getUserMedia: ask } })
  // Imported only after the stubs are in place, because the module looks up the session and sets
  // its type while loading.
  const { getUserMedia } = await import('./userMedia')
  expect(audioSession.type).toBe('playback')

  const [one, other] = [await getUserMedia({ audio: true }), await getUserMedia({ audio: true })]
  one.getAudioTracks()[0]!.stop()
  // The other track is still live, so the first stop changes nothing.
  expect(audioSession.type).toBe('play-and-record')
  other.getAudioTracks()[0]!.stop()
  expect(audioSession.type).toBe('playback')

  await getUserMedia({ video: true })
  ask.mockRejectedValueOnce(new Error('refused'))
  await getUserMedia({ audio: true }).catch(() => {})
  expect(audioSession.type).toBe('playback')
  // Three entries for four calls: the rejection replaces the fake function once, so nothing is
  // noted for it.
  expect(types).toEqual(['play-and-record', 'play-and-record', 'playback'])
})
