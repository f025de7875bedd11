import { shallowReactive } from 'vue'
import type { Said, Somebody } from '@/data/rooms'
import type { Kind, Tracks } from './ownMedia'

type Signal = Extract<Said, { call: string }>
interface Link {
  call: string
  peer: RTCPeerConnection
  /** What came before the other's description. */
  early: RTCIceCandidateInit[]
  timers: ReturnType<typeof setTimeout>[]
  /** What the other says is taken in turn. A peer that is closed meanwhile may never answer, so each has a turn of its own. */
  last: Promise<void>
  /** A monitor is in no list. */
  isListed: boolean
  /** Tells the other whether their picture is in sight here. */
  sight: RTCDataChannel
  /** Whether this page's picture is in sight there. */
  isSeen: boolean
  /** How many bits of sound it may send a second. */
  rate: number
  /** The newest packet that has come, and when it was seen here. */
  newest?: { packet: number; seen: number }
  parting?: ReturnType<typeof setTimeout>
}

/** After so long without a way to somebody it is said … */
const TOLD_AFTER = 10_000
/** … and tried anew. */
const AGAIN_AFTER = 30_000
/** Who is missing in the list may only have lost the server: sound and picture go on. */
const KEPT_FOR = 15_000

/** Whoever plays or shows something sends all the time. Their line is dead after so long without anything. */
const DEAD_AFTER = 1500
const LOOK_EVERY = 500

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

function limitSound(peer: RTCPeerConnection, maxBitrate: number) {
  for (const { sender, receiver } of peer.getTransceivers()) {
    if (receiver.track.kind !== 'audio') continue
    const settings = sender.getParameters()
    for (const encoding of settings.encodings) encoding.maxBitrate = maxBitrate
    sender.setParameters(settings).catch(console.error)
  }
}

/** Sound and picture from page to page. Who came later calls, so two never call each other at once. */
export function callsOver({
  tracks,
  say,
  isMonitor,
}: {
  tracks: Tracks
  say: (data: Signal, to: string) => void
  isMonitor: boolean
}) {
  /** What comes from the others, by their seat. */
  const streams = shallowReactive(new Map<string, MediaStream>())
  /** To whom no way was found for a while. */
  const unreached = shallowReactive(new Set<string>())
  /** With whom a call has stood, and whether it does at this moment. */
  const stood = shallowReactive(new Map<string, boolean>())
  const links = new Map<string, Link>()
  let iceServers: RTCIceServer[] = []
  let toCall: string[] = []
  /** Whose call has ended. Who comes back may not know of it. */
  const parted = new Set<string>()
  let everybody: Somebody[] = []
  /** Whose picture isn't in sight here. */
  let unseen: string[] = []
  const looking = setInterval(look, LOOK_EVERY)

  const sends = (id: string) => {
    const one = everybody.find((other) => other.id === id)
    return one?.microphone || (one?.camera && !unseen.includes(id))
  }
  const trackFor = ({ isSeen }: Link, kind: Kind) => (kind === 'audio' || isSeen ? tracks[kind] : undefined) ?? null
  const fill = (link: Link, kind: Kind) => {
    for (const { sender, receiver } of link.peer.getTransceivers())
      if (receiver.track.kind === kind) void sender.replaceTrack(trackFor(link, kind))
  }

  const tellSight = (id: string, { sight }: Link) =>
    sight.readyState === 'open' && sight.send(unseen.includes(id) ? 'hidden' : 'seen')

  function look() {
    const now = performance.now()
    const rate = everybody.length < CROWD ? RATE : RATE_IN_CROWD
    for (const [id, link] of links) {
      // who turns the camera on again takes a moment
      if (!sends(id)) link.newest = undefined
      const sources = link.peer.getReceivers().flatMap((receiver) => receiver.getSynchronizationSources())
      const packet = Math.max(0, ...sources.map(({ timestamp }) => timestamp))
      if (packet > (link.newest?.packet ?? 0)) {
        link.newest = { packet, seen: now }
        if (link.peer.connectionState === 'connected') unreached.delete(id)
      } else if (link.newest && now - link.newest.seen > DEAD_AFTER) unreached.add(id)
      if (link.rate === rate || link.peer.connectionState !== 'connected') continue
      link.rate = rate
      limitSound(link.peer, rate)
    }
  }

  function drop(id: string) {
    const link = links.get(id)
    if (!link) return
    link.timers.forEach(clearTimeout)
    clearTimeout(link.parting)
    link.peer.close()
    links.delete(id)
    streams.delete(id)
    if (stood.has(id)) stood.set(id, false)
  }

  function open(id: string, call: string): Link {
    drop(id)
    parted.delete(id)
    const peer = new RTCPeerConnection({ iceServers })
    const sight = peer.createDataChannel('sight', { negotiated: true, id: 0 })
    const link: Link = {
      call,
      peer,
      early: [],
      timers: [],
      last: Promise.resolve(),
      isListed: false,
      sight,
      isSeen: true,
      rate: RATE,
    }
    links.set(id, link)
    sight.onopen = () => tellSight(id, link)
    sight.onmessage = ({ data }) => {
      if (link.isSeen === (data === 'seen')) return
      link.isSeen = !link.isSeen
      fill(link, 'video')
    }
    const expect = () => {
      link.timers = [setTimeout(() => unreached.add(id), TOLD_AFTER), setTimeout(() => again(id), AGAIN_AFTER)]
    }
    expect()
    peer.onicecandidate = ({ candidate }) => candidate && say({ call, candidate: candidate.toJSON() }, id)
    peer.ontrack = ({ track }) => {
      const before = streams.get(id)?.getTracks() ?? []
      streams.set(id, new MediaStream([...before, track]))
    }
    peer.onconnectionstatechange = () => {
      link.timers.forEach(clearTimeout)
      const stands = peer.connectionState === 'connected'
      if (stands || stood.has(id)) stood.set(id, stands)
      if (stands) unreached.delete(id)
      else if (peer.connectionState === 'failed') {
        unreached.add(id)
        again(id)
      } else expect() // a browser may leave it at 'disconnected' for good
    }
    return link
  }

  /** Whoever has to call does so anew; the other waits for it. */
  function again(id: string) {
    part(id)
    if (toCall.includes(id)) void call(id)
  }

  function part(id: string) {
    drop(id)
    parted.add(id)
  }

  async function describe(id: string, { call, peer }: Link) {
    if (peer.signalingState === 'closed') return // given up meanwhile
    await peer.setLocalDescription()
    say({ call, description: forMusic(peer.localDescription!, links.size + 1) }, id)
  }

  async function call(id: string) {
    const link = open(id, crypto.randomUUID())
    link.isListed = true
    for (const kind of ['audio', 'video'] as const) {
      const direction = isMonitor ? 'recvonly' : 'sendrecv'
      const { sender } = link.peer.addTransceiver(kind, { direction })
      // also without one now: it can come later without a new call
      if (!isMonitor) await sender.replaceTrack(trackFor(link, kind))
    }
    await describe(id, link)
  }

  async function take(from: string, link: Link, { description, candidate }: Signal) {
    const { peer, early } = link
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
      await transceiver.sender.replaceTrack(trackFor(link, transceiver.receiver.track.kind as Kind))
    }
    await describe(from, link)
  }

  return {
    streams,
    unreached,
    stood,
    useServers(servers: RTCIceServer[]) {
      iceServers = servers
    },

    /** What was said while the line was broken is lost: whoever isn't connected yet is called anew. */
    renew(people: Somebody[], me: string) {
      for (const { id } of people) if (id !== me && !stood.get(id)) part(id)
    },
    /** Keeps a call with everybody in the list. */
    follow(people: Somebody[], me: string) {
      const ids = people.map(({ id }) => id)
      everybody = people
      toCall = isMonitor ? ids : ids.slice(0, Math.max(0, ids.indexOf(me)))
      for (const [id, link] of links) {
        if (ids.includes(id)) {
          link.isListed = true
          clearTimeout(link.parting)
          link.parting = undefined
        } else if (link.isListed) {
          if (link.peer.connectionState === 'connected') link.parting ??= setTimeout(() => part(id), KEPT_FOR)
          else part(id)
        }
      }
      for (const id of ids) if (parted.delete(id) && !toCall.includes(id)) say({ call: '' }, id)
      for (const id of toCall) if (!links.has(id)) call(id).catch(console.error)
    },
    heard(from: string, signal: Signal) {
      const { call, description } = signal
      if (!call) return again(from)
      if (description?.type === 'offer' && links.get(from)?.call !== call) open(from, call)
      const link = links.get(from)
      if (link?.call !== call) return // of a call that has been given up
      link.last = link.last.then(() => take(from, link, signal)).catch(console.error)
    },
    /** Sends what `tracks` has now. */
    send(kind: Kind) {
      for (const link of links.values()) fill(link, kind)
    },
    /** Those whose picture is out of sight need not send it. */
    overlook(ids: string[]) {
      unseen = ids
      for (const [id, link] of links) tellSight(id, link)
    },
    close() {
      clearInterval(looking)
      toCall = []
      for (const id of [...links.keys()]) drop(id)
    },
  }
}
export type Calls = ReturnType<typeof callsOver>
