import type { Said } from '@/data/rooms'
import type { Kind, Tracks } from './ownMedia'

export type Signal = Extract<Said, { call: string }>

interface Hooks {
  say: (signal: Signal) => void
  /** How many are connected. */
  count: () => number
  /** Whether the other's picture is in sight here. */
  isInSight: () => boolean
  onTrack: (track: MediaStreamTrack) => void
  /** It stands now, or it doesn't any more. */
  onChange: (stands: boolean) => void
  /** There has been no way for a while: that is to be said … */
  onMissing: () => void
  /** … and another call has to be made. */
  onLost: () => void
}

const TOLD_AFTER = 10_000
const AGAIN_AFTER = 30_000

/** Whoever plays or shows something sends all the time. Their line is dead after so long without anything. */
const DEAD_AFTER = 1500

const CROWD = 6
/** Bits of sound a second. */
const [RATE, RATE_IN_CROWD] = [96_000, 48_000]

/**
 * Asks for the sound of instruments, not of a telephone; where many play, in longer pieces, which cost less. Pauses are
 * sent, too: `usedtx` takes a soft note after a loud one for silence.
 */
function forMusic({ type, sdp = '' }: RTCSessionDescription, people: number): RTCSessionDescriptionInit {
  const pieces = people < CROWD ? '' : '\r\na=ptime:60'
  return { type, sdp: sdp.replaceAll('useinbandfec=1', `useinbandfec=1;stereo=1;maxaveragebitrate=${RATE}${pieces}`) }
}

/** One call with one other page. Each new call has a link of its own. */
export class Link {
  private readonly peer: RTCPeerConnection
  /** Tells the other whether their picture is in sight here. */
  private readonly sight: RTCDataChannel
  /** Whether this page's picture is in sight there. */
  private isSeen = true
  /** What came before the other's description. */
  private readonly early: RTCIceCandidateInit[] = []
  /** What the other says is taken in turn. A peer that is closed meanwhile may never answer, so each has a turn of its own. */
  private last = Promise.resolve()
  private timers: ReturnType<typeof setTimeout>[] = []
  /** How many bits of sound it may send a second. */
  private rate = RATE
  /** The newest packet that has come, and when it was seen here. */
  private newest?: { packet: number; seen: number }

  constructor(
    readonly call: string,
    iceServers: RTCIceServer[],
    private tracks: Tracks,
    private hooks: Hooks,
  ) {
    this.peer = new RTCPeerConnection({ iceServers })
    this.peer.onicecandidate = ({ candidate }) => candidate && hooks.say({ call, candidate: candidate.toJSON() })
    this.peer.ontrack = ({ track }) => hooks.onTrack(track)
    this.peer.onconnectionstatechange = () => this.change()
    this.sight = this.peer.createDataChannel('sight', { negotiated: true, id: 0 })
    this.sight.onopen = () => this.tellSight()
    this.sight.onmessage = ({ data }) => {
      if (this.isSeen === (data === 'seen')) return
      this.isSeen = !this.isSeen
      this.send('video')
    }
    this.expect()
  }

  get stands() {
    return this.peer.connectionState === 'connected'
  }

  private change() {
    this.timers.forEach(clearTimeout)
    const { stands, hooks } = this
    hooks.onChange(stands)
    if (this.peer.connectionState === 'failed') {
      hooks.onMissing()
      hooks.onLost()
    } else if (!stands) this.expect() // a browser may leave it at 'disconnected' for good
  }
  private expect() {
    const { onMissing, onLost } = this.hooks
    this.timers = [setTimeout(onMissing, TOLD_AFTER), setTimeout(onLost, AGAIN_AFTER)]
  }

  /** Calls the other. Who only listens sends nothing. */
  async begin(onlyListens: boolean) {
    for (const kind of ['audio', 'video'] as const) {
      const direction = onlyListens ? 'recvonly' : 'sendrecv'
      const { sender } = this.peer.addTransceiver(kind, { direction })
      // also without one now: it can come later without a new call
      if (!onlyListens) await sender.replaceTrack(this.trackFor(kind))
    }
    await this.describe()
  }

  hear(signal: Signal) {
    this.last = this.last.then(() => this.take(signal)).catch(console.error)
  }

  private async take({ description, candidate }: Signal) {
    const { peer, early } = this
    if (candidate) {
      if (peer.remoteDescription) await peer.addIceCandidate(candidate)
      else early.push(candidate)
    }
    // what was sent again after a broken line may come twice
    if (!description || peer.remoteDescription) return
    await peer.setRemoteDescription(description)
    for (const one of early.splice(0)) await peer.addIceCandidate(one)
    if (description.type !== 'offer') return
    for (const transceiver of peer.getTransceivers()) {
      transceiver.direction = 'sendrecv'
      await transceiver.sender.replaceTrack(this.trackFor(transceiver.receiver.track.kind as Kind))
    }
    await this.describe()
  }

  private async describe() {
    const { peer, call, hooks } = this
    if (peer.signalingState === 'closed') return // given up meanwhile
    await peer.setLocalDescription()
    hooks.say({ call, description: forMusic(peer.localDescription!, hooks.count()) })
  }

  private trackFor(kind: Kind) {
    return (kind === 'audio' || this.isSeen ? this.tracks[kind] : undefined) ?? null
  }
  /** Sends what `tracks` has now. */
  send(kind: Kind) {
    for (const { sender, receiver } of this.peer.getTransceivers())
      if (receiver.track.kind === kind) void sender.replaceTrack(this.trackFor(kind))
  }

  tellSight() {
    if (this.sight.readyState === 'open') this.sight.send(this.hooks.isInSight() ? 'seen' : 'hidden')
  }

  /** Whether something still comes from the other, as far as that can be told. */
  isHeard(isSending: boolean): boolean | undefined {
    const now = performance.now()
    // who turns the camera on again takes a moment
    if (!isSending) this.newest = undefined
    const sources = this.peer.getReceivers().flatMap((receiver) => receiver.getSynchronizationSources())
    const packet = Math.max(0, ...sources.map(({ timestamp }) => timestamp))
    if (packet > (this.newest?.packet ?? 0)) {
      this.newest = { packet, seen: now }
      return this.stands || undefined
    }
    return this.newest && now - this.newest.seen > DEAD_AFTER ? false : undefined
  }

  /** Where many play, each sends less sound. */
  makeRoom(people: number) {
    const rate = people < CROWD ? RATE : RATE_IN_CROWD
    if (this.rate === rate || !this.stands) return
    this.rate = rate
    for (const { sender, receiver } of this.peer.getTransceivers()) {
      if (receiver.track.kind !== 'audio') continue
      const settings = sender.getParameters()
      for (const encoding of settings.encodings) encoding.maxBitrate = rate
      sender.setParameters(settings).catch(console.error)
    }
  }

  close() {
    this.timers.forEach(clearTimeout)
    this.peer.close()
  }
}
