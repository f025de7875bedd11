import { shallowReactive } from 'vue'
import type { Somebody } from '@/data/rooms'
import { Link, type Signal } from './link'
import type { Kind, Tracks } from './ownMedia'

/** Who is missing in the list may only have lost the server: sound and picture go on. */
const KEPT_FOR = 15_000
const LOOK_EVERY = 500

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
  /** Whose link lasts as long as they are in the list. A monitor is in none. */
  const listed = new Set<string>()
  /** Who is missing there, but is still seen and heard. */
  const parting = new Map<string, ReturnType<typeof setTimeout>>()
  let iceServers: RTCIceServer[] = []
  let toCall: string[] = []
  /** Whose call has ended. Who comes back may not know of it. */
  const parted = new Set<string>()
  let everybody: Somebody[] = []
  /** Whose picture isn't in sight here. */
  let unseen: string[] = []
  const looking = setInterval(look, LOOK_EVERY)

  const sends = ({ id, microphone, camera }: Somebody) => microphone || (camera && !unseen.includes(id))
  function look() {
    for (const [id, link] of links) {
      const isHeard = link.isHeard(everybody.some((one) => one.id === id && sends(one)))
      if (isHeard) unreached.delete(id)
      else if (isHeard === false) unreached.add(id)
      link.makeRoom(everybody.length)
    }
  }

  function drop(id: string) {
    const link = links.get(id)
    if (!link) return
    link.close()
    links.delete(id)
    listed.delete(id)
    stay(id)
    streams.delete(id)
    if (stood.has(id)) stood.set(id, false)
  }
  function stay(id: string) {
    clearTimeout(parting.get(id))
    parting.delete(id)
  }

  function open(id: string, call: string): Link {
    drop(id)
    parted.delete(id)
    const link = new Link(call, iceServers, tracks, {
      say: (signal) => say(signal, id),
      count: () => links.size + 1,
      isInSight: () => !unseen.includes(id),
      onTrack: (track) => streams.set(id, new MediaStream([...(streams.get(id)?.getTracks() ?? []), track])),
      onChange: (stands) => {
        if (stands || stood.has(id)) stood.set(id, stands)
        if (stands) unreached.delete(id)
      },
      onMissing: () => unreached.add(id),
      onLost: () => again(id),
    })
    links.set(id, link)
    return link
  }

  /** Whoever has to call does so anew; the other waits for it. */
  function again(id: string) {
    part(id)
    if (toCall.includes(id)) call(id)
  }
  function part(id: string) {
    drop(id)
    parted.add(id)
  }
  function call(id: string) {
    const link = open(id, crypto.randomUUID())
    listed.add(id)
    link.begin(isMonitor).catch(console.error)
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
          listed.add(id)
          stay(id)
        } else if (listed.has(id)) {
          if (!link.stands) part(id)
          else if (!parting.has(id)) parting.set(id, setTimeout(part, KEPT_FOR, id))
        }
      }
      for (const id of ids) if (parted.delete(id) && !toCall.includes(id)) say({ call: '' }, id)
      for (const id of toCall) if (!links.has(id)) call(id)
    },
    heard(from: string, signal: Signal) {
      const { call, description } = signal
      if (!call) return again(from)
      if (description?.type === 'offer' && links.get(from)?.call !== call) open(from, call)
      const link = links.get(from)
      // another one has been given up
      if (link?.call === call) link.hear(signal)
    },
    /** Sends what `tracks` has now. */
    send(kind: Kind) {
      for (const link of links.values()) link.send(kind)
    },
    /** Those whose picture is out of sight need not send it. */
    overlook(ids: string[]) {
      unseen = ids
      for (const link of links.values()) link.tellSight()
    },
    close() {
      clearInterval(looking)
      toCall = []
      for (const id of [...links.keys()]) drop(id)
    },
  }
}
