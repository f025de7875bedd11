/*
 * Tests who calls whom in a room, and what is reported about calls that fail, fall silent or come
 * back. `inRoom` follows a list as `me`, who calls those standing before `me` and waits for those
 * after. What is said to the others is kept as short texts, while the connections are fake peers
 * whose state, packets and messages a test sets by hand. Offers are made asynchronously, so the
 * tests let the timers run by 0 ms before they look.
 */
import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import type { Somebody } from '@/data/rooms'
import { callsOver } from './calls'
import type { Tracks } from './ownMedia'

/** A connection that a test moves by hand. */
class FakePeer {
  /**
   * In the order of their making, so a call made anew is found behind the earlier ones.
   */
  static all: FakePeer[] = []
  connectionState = 'new'
  signalingState = 'stable'
  localDescription = { type: 'offer', sdp: '' }
  remoteDescription: unknown = null
  onconnectionstatechange = () => {}
  constructor() {
    FakePeer.all.push(this)
  }
  /** What it sends, by kind. */
  sent: Record<string, unknown> = {}
  limits: object[] = []
  addTransceiver = (kind: string) => ({
    receiver: { track: { kind } },
    sender: {
      // Keeps just the last track of each kind; null means that nothing is sent.
      replaceTrack: async (track: unknown) => void (this.sent[kind] = track),
      getParameters: () => ({ encodings: [{}] }),
      setParameters: async ({ encodings }: { encodings: object[] }) => void this.limits.push({ kind, ...encodings[0] }),
    },
  })
  /**
   * These are new objects at each call, but their senders write into the same `sent` and `limits`.
   */
  getTransceivers = () => ['audio', 'video'].map(this.addTransceiver)
  channel = { readyState: 'open', send: vi.fn(), onmessage: (_event: { data: string }) => {} }
  createDataChannel = () => this.channel
  /** When the last packet came. */
  packet = 0
  /**
   * A new timestamp is what shows that something still arrives. With 0 there is no source at all,
   * as before the first packet.
   */
  getReceivers = () => [{ getSynchronizationSources: () => (this.packet ? [{ timestamp: this.packet }] : []) }]
  setLocalDescription = async () => {}
  async setRemoteDescription(description: { sdp: string }) {
    // Never settles, like a connection that was closed while it took the description.
    if (description.sdp === 'closed meanwhile') await new Promise(() => {})
    this.remoteDescription = description
    this.localDescription = { type: 'answer', sdp: '' }
  }
  /**
   * Doesn't call `onconnectionstatechange`, as a browser's doesn't when the page itself closes the
   * connection.
   */
  close() {
    this.signalingState = 'closed'
  }
  become(state: string) {
    this.connectionState = state
    this.onconnectionstatechange()
  }
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('RTCPeerConnection', FakePeer)
  FakePeer.all = []
})
afterEach(() => {
  vi.useRealTimers()
  vi.unstubAllGlobals()
})

const people = (...ids: string[]) => ids.map((id) => ({ id }) as Somebody)
const offer = (call: string, sdp = '') => ({ call, description: { type: 'offer' as const, sdp } })

const tracks = { audio: 'sound', video: 'picture' } as unknown as Tracks
function inRoom(...ids: string[]) {
  const said: string[] = []
  // A signal without a description is the plea to be called, written down as `asks`.
  const say = (data: { description?: { type: string } }, to: string) =>
    void said.push(`${data.description?.type ?? 'asks'} ${to}`)
  const calls = callsOver({ tracks, say, isMonitor: false })
  calls.follow(people(...ids), 'me')
  return { calls, said }
}

it('answers everybody, also when a connection was closed in the middle of its call, and each call once', async () => {
  const { calls, said } = inRoom('me', 'a', 'b')
  calls.heard('a', offer('1', 'closed meanwhile'))
  // The second offer carries the call of the link that is already there, so no new link is opened
  // for it. The first offer from `a` is stuck for good and must not hold up `b`.
  for (let i = 0; i < 2; i++) calls.heard('b', offer('2'))
  await vi.advanceTimersByTimeAsync(0)
  expect(said).toEqual(['answer b'])
})

it.each(['disconnected', 'connecting'])('calls anew who stays %s', async (state) => {
  const { calls, said } = inRoom('a', 'me')
  await vi.advanceTimersByTimeAsync(0)
  FakePeer.all[0]!.become('connected')
  await vi.advanceTimersByTimeAsync(60_000)
  expect(said).toEqual(['offer a'])
  FakePeer.all[0]!.become(state)
  await vi.advanceTimersByTimeAsync(15_000)
  // After 15 seconds the other is reported as unreached, though the new call is made only later.
  expect([...calls.unreached]).toEqual(['a'])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(said).toEqual(['offer a', 'offer a'])
  // The second peer belongs to the new call. Dropping the old link doesn't clear `unreached`; only
  // a call that stands, or one that is heard, does.
  FakePeer.all[1]!.become('connected')
  expect(calls.unreached.size).toBe(0)
})

it('tells apart who was never reached, also when each call fails soon', async () => {
  const { calls } = inRoom('a', 'b', 'me')
  await vi.advanceTimersByTimeAsync(0)
  FakePeer.all[0]!.become('connected')
  // Walks a copy, because a peer made during the loop would join the list and be failed as well.
  for (const peer of [...FakePeer.all]) peer.become('failed')
  await vi.advanceTimersByTimeAsync(0)
  expect([...calls.unreached]).toEqual(['a', 'b'])
  // `b` never stood and so has no entry, while `a` stays in with false. That is the difference
  // between never reached and lost.
  expect([...calls.stood]).toEqual([['a', false]])
  calls.close()
})

it('says within three seconds that nothing comes any more, unless there is nothing to send', async () => {
  const { calls } = inRoom()
  // `a` has a microphone, `b` has nothing on, and `c` has only a camera, which `overlook` puts out
  // of sight. So silence matters from `a` alone.
  const all = ['a', 'b', 'c', 'me'].map((id) => ({ id, microphone: id === 'a', camera: id === 'c' }) as Somebody)
  calls.follow(all, 'me')
  calls.overlook(['c'])
  await vi.advanceTimersByTimeAsync(0)
  for (let i = 1; i < 20; i++) {
    for (const peer of FakePeer.all) peer.packet = i
    if (i === 1) for (const peer of FakePeer.all) peer.become('connected')
    await vi.advanceTimersByTimeAsync(500)
  }
  expect(calls.unreached.size).toBe(0)
  // The last new packet was looked at up to 500 ms before, which makes three seconds of silence in
  // all.
  await vi.advanceTimersByTimeAsync(2500)
  expect([...calls.unreached]).toEqual(['a'])
  FakePeer.all[0]!.packet = 30
  await vi.advanceTimersByTimeAsync(500)
  expect(calls.unreached.size).toBe(0)
  calls.close()
})

it('after a broken line calls those who were on the way, and asks the others to call', async () => {
  const { calls, said } = inRoom('a', 'b', 'me', 'c')
  await vi.advanceTimersByTimeAsync(0)
  FakePeer.all[0]!.become('connected')
  const all = people('a', 'b', 'me', 'c')
  // `a` stands and is left alone. `b` and `c` are parted: `follow` calls `b`, who comes before
  // `me`, and asks `c`, who has to do the calling. The plea goes out at once and the offer a
  // moment later, hence their order.
  calls.renew(all, 'me')
  calls.follow(all, 'me')
  await vi.advanceTimersByTimeAsync(0)
  expect(said).toEqual(['offer a', 'offer b', 'asks c', 'offer b'])
})

it('sends its picture only to those who have it in sight, and says whose is', async () => {
  const { calls } = inRoom('a', 'b', 'me')
  await vi.advanceTimersByTimeAsync(0)
  const [first, second] = FakePeer.all
  first!.channel.onmessage({ data: 'hidden' })
  calls.send('video')
  // The picture is held back from the one who hid it, while the sound goes on.
  expect([first!.sent, second!.sent]).toEqual([{ audio: 'sound', video: null }, tracks])
  first!.channel.onmessage({ data: 'seen' })
  // The picture returns with the message itself, without another `send`.
  expect(first!.sent).toEqual(tracks)
  calls.overlook(['b'])
  // Both are told anew, each whether its own picture is in sight here.
  expect([first, second].map((peer) => peer!.channel.send.mock.lastCall)).toEqual([['seen'], ['hidden']])
})

it('sound takes fewer bits only while there is a crowd', async () => {
  const { calls } = inRoom('a', 'me')
  await vi.advanceTimersByTimeAsync(0)
  const [peer] = FakePeer.all
  peer!.become('connected')
  await vi.advanceTimersByTimeAsync(1000)
  expect(peer!.limits).toEqual([])
  for (const ids of [
    ['a', 'b', 'c', 'd', 'e', 'me'],
    ['a', 'me'],
  ]) {
    calls.follow(people(...ids), 'me')
    await vi.advanceTimersByTimeAsync(1000)
  }
  // The links are looked at twice in each second, yet there is one entry for six people and one
  // for the return to two: a limit is set only when it changes.
  expect(peer!.limits).toEqual([48_000, 96_000].map((maxBitrate) => ({ kind: 'audio', maxBitrate })))
  calls.close()
})
