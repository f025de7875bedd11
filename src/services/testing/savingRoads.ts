import { expect, it } from 'vitest'
import type { testPhone } from './testPhone'

type Phone = ReturnType<typeof testPhone>
type Pass = () => ReturnType<Phone['between']>

/** One thing that people save, from the open page to the stored rows. */
export interface Road<World extends Record<string, string>> {
  /** The people and rows that it needs, new ones each time: their ids by name. The token is that of who taps. */
  begin(): Promise<{ phone: Phone; world: World; token: string }>
  /**
   * Opens the page and fills it in; answers the tap, which answers whether it is told to be stored. People change a word
   * before they tap again: where there is a text, it holds the one that the tap is given.
   */
  open(world: World): Promise<(word: string) => Promise<unknown>>
  /** The rows that it is about. */
  left(world: World): Promise<object[]>
  /** Whether somebody who comes back sees that it is there. */
  isSeen(world: World): Promise<boolean>
}

const broken = async (): Promise<never> => {
  throw new Error('the connection broke')
}
/** What happens to a write, and whether the line stays dead until the next tap. */
const DAMAGES = {
  'its answer is lost': { write: (pass: Pass) => pass().then(broken), stays: false },
  'it is lost': { write: broken, stays: false },
  'the browser sends it twice': { write: (pass: Pass) => pass().then(pass), stays: false },
  'its answer is lost and the line stays dead': { write: (pass: Pass) => pass().then(broken), stays: true },
  'it is lost and the line stays dead': { write: broken, stays: true },
}

/** Damages the line at the n-th write, and counts the writes. */
function damage(
  phone: Phone,
  at = 0,
  { write, stays }: (typeof DAMAGES)[keyof typeof DAMAGES] = DAMAGES['it is lost'],
) {
  const line = { writes: 0, isDead: false }
  phone.between = ({ method = 'GET' }, pass) => {
    if (line.isDead) return broken()
    if (method === 'GET' || ++line.writes !== at) return pass()
    line.isDead = stays
    return write(pass)
  }
  return line
}

/** As stored, but for what differs from one time to the next. */
function plain(rows: object[], world: Record<string, string>) {
  const names = new Map(Object.entries(world).map(([name, id]) => [id, name]))
  const texts = rows.map((row) =>
    JSON.stringify(row, (key, value) => {
      if (/^(createdAt|updatedAt|draft|mchOrderNo)$/.test(key)) return undefined
      return typeof value === 'string' && key !== 'objectId'
        ? (names.get(value) ?? value)
        : key === 'objectId'
          ? names.get(value)
          : value
    }),
  )
  return texts.sort()
}

const wordOf = (tap: number) => `第${tap}遍`

const MOST_TAPS = 4

/**
 * Goes a road once undisturbed, then with every write damaged in every way, tapping again for as long as a failure is
 * told: the same rows have to stand there. Each damage comes to two people, one who stays and one who leaves and comes back.
 */
async function faultsOf<W extends Record<string, string>>({ begin, open, left, isSeen }: Road<W>) {
  async function start() {
    const { phone, world, token } = await begin()
    phone.token = token
    const rows = async () => {
      phone.token = ''
      return plain(await left(world), world)
    }
    return { phone, world, rows }
  }
  const whole = await start()
  const line = damage(whole.phone)
  expect(await (await open(whole.world))(wordOf(1))).toBeTruthy()
  const { writes } = line
  const wanted = JSON.stringify(await whole.rows())

  const faults: string[] = []
  for (const [what, how] of Object.entries(DAMAGES))
    for (let at = 1; at <= writes; at++)
      for (const leaves of [false, true]) {
        const { phone, world, rows } = await start()
        let tap = await open(world)
        const line = damage(phone, at, how)
        let taps = 1
        while (!(await tap(wordOf(taps))) && taps++ < MOST_TAPS) {
          line.isDead = false
          if (!leaves) continue
          if (await isSeen(world)) break
          tap = await open(world)
        }
        line.isDead = false
        const there = await rows()
        // whoever comes back may find what was written before
        const words = leaves ? /第\d遍/g : wordOf(taps)
        const isThere = JSON.stringify(there).replaceAll(words, wordOf(1)) === wanted
        if (taps > MOST_TAPS || !isThere)
          faults.push(
            `write ${at} of ${writes}, ${what}, ${leaves ? 'comes back' : 'taps again'}: ${taps} taps, ${there.length} rows`,
          )
      }
  return faults
}

export const holdOnEveryLine = <W extends Record<string, string>>(roads: Record<string, Road<W>>) =>
  it.each(Object.entries(roads))(
    '%s stands there once, whatever the line does',
    async (_what, road) => {
      expect(await faultsOf(road)).toEqual([])
    },
    120_000,
  )
