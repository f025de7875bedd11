import type { FastifyInstance } from 'fastify'
import type { ServerResponse } from 'node:http'
import { placeOf } from './limits'

/** Of one address, in characters: a whole school may lie behind it. */
const MOST = 50_000_000
const MOST_IN_ALL = 10 * MOST

interface Answer {
  place: string
  size: number
  line: ServerResponse
}

/**
 * An answer lies in the memory until its line has taken it, and whoever asks needn't read. Where too much waits, what has
 * waited longest is given up: others read theirs within seconds.
 */
export function limitUnread(server: FastifyInstance) {
  /** The oldest first. */
  const unread = new Set<Answer>()
  function giveUp(answers: Answer[], most: number) {
    let sum = 0
    for (const { size, line } of answers.toReversed()) if ((sum += size) > most) line.destroy()
  }

  server.addHook('onSend', async ({ ip }, { raw: line }, text) => {
    if (typeof text !== 'string' && !Buffer.isBuffer(text)) return text
    const answer = { place: placeOf(ip), size: text.length, line }
    unread.add(answer)
    line.once('close', () => unread.delete(answer))
    const all = [...unread]
    giveUp(
      all.filter(({ place }) => place === answer.place),
      MOST,
    )
    giveUp(all, MOST_IN_ALL)
    return text
  })
}
