import type { Browser } from '@playwright/test'
import { fork } from 'node:child_process'
import { existsSync, readFileSync } from 'node:fs'
import { availableParallelism } from 'node:os'
import { fileURLToPath } from 'node:url'
import { type Home, HOMES } from './marks/homes.ts'
import { PROGRAMS } from './marks/orchestra.ts'
import type { Judging, Piece } from './marks/players.ts'
import type { Clicks } from './marks/recording.ts'
import type { Job, Mark } from './marks/worker.ts'
import { playSounds } from '../sounds/playSounds.ts'
import { freshPhone } from './figures.ts'

/** Another one than the app's own sounds come from. */
const FONT = process.env.SOUNDFONT ?? '/usr/share/sounds/sf2/TimGM6mb.sf2'
/** When people really played the notes of some pieces, as `marks/players.ts` reads it. */
const PLAYERS = process.env.PLAYERS ?? '../shared/data/players.json'
const SEED = Number(process.env.SEED ?? 1)
const TAKES = 20
/** In each of the harder homes. */
const HOME_TAKES = 5
/** In percent. */
const GOAL = { false: 1, overlooked: 2 }
/** Seconds. */
const LENGTHS = [0.125, 0.2, 0.3, 0.5, 1, Infinity]

/** What pupils get for their playing: any piece at any tempo, with mistakes, in ordinary rooms. */
export async function benchMarks(chrome: Browser, origin: string) {
  const head = 'Marks: right notes marked wrong, mistakes overlooked'
  if (!existsSync(FONT)) return console.log(`\n${head}: needs fluidsynth and ${FONT}`)
  const clicks = await clicksOf(chrome, origin)
  const instruments = Object.keys(PROGRAMS)
  const workers = Math.min(instruments.length, availableParallelism())
  const shares = Array.from({ length: workers }, (_, no) => instruments.filter((_, i) => i % workers === no))
  const marksIn = async (takes: number, home?: Home) => {
    const judge = (share: string[]) => {
      const own = share.filter((name) => !home?.instrument || name === home.instrument)
      return judged({ instruments: own, takes, seed: SEED, font: FONT, clicks, home })
    }
    return (await Promise.all(shares.map(judge))).flat()
  }
  const marks = await marksIn(TAKES)

  console.log(`\n${head.padEnd(56)}${'false'.padStart(8)}${'overlooked'.padStart(14)}`)
  say('goal', [`${GOAL.false} %`, `${GOAL.overlooked} %`])
  say(`all ${marks.length} notes`, figures(marks))
  const byInstrument = instruments.map((name) => ({ name, marks: marks.filter((mark) => mark.instrument === name) }))
  byInstrument.sort((a, b) => falseIn(b.marks) - falseIn(a.marks))
  for (const { name, marks } of byInstrument) say(name, figures(marks))
  LENGTHS.forEach((longest, i) => {
    const shortest = LENGTHS[i - 1] ?? 0
    const name = longest < Infinity ? `notes up to ${longest} s` : 'longer notes'
    say(name, figures(marks.filter(({ length }) => length > shortest && length <= longest)))
  })

  console.log(`\n${'Marks in harder homes'.padEnd(56)}${HOME_FIGURES.map((name) => name.padStart(14)).join('')}  worst`)
  for (const [name, home] of Object.entries(HOMES))
    sayHome(name, await marksIn(home.instrument ? TAKES : HOME_TAKES, home))
  await benchPlayers({ seed: SEED, font: FONT, clicks })
}

interface Way {
  hand?: Judging['hand']
  home?: Home
}
const waysOf = ({ instrument }: Piece): Way[] =>
  instrument !== 'Piano'
    ? [{}]
    : (['right', 'left'] as const).flatMap((hand) => [
        { hand },
        { hand, home: { hasBothHands: true } },
        { hand, home: { hasBothHands: true, hasPedal: true } },
      ])

/** The same for people whose playing was measured: each of their notes is right, but for slips that are put in. */
async function benchPlayers(sounds: Pick<Job, 'seed' | 'font' | 'clicks'>) {
  const head = 'Marks of people who really played'
  if (!existsSync(PLAYERS)) return console.log(`\n${head}: needs their times in PLAYERS`)
  const { pieces } = JSON.parse(readFileSync(PLAYERS, 'utf8')) as { pieces: Piece[] }
  const columns = ['false', 'strictest', 'overlooked']
  console.log(`\n${head.padEnd(56)}${columns.map((name) => name.padStart(14)).join('')}  worst take`)
  for (const piece of pieces) {
    const lines = await Promise.all(waysOf(piece).map((way) => playersLine(piece, way, sounds)))
    console.log(lines.join('\n'))
  }
}

async function playersLine(piece: Piece, { hand, home }: Way, sounds: Pick<Job, 'seed' | 'font' | 'clicks'>) {
  const marksAt = (tolerance: number, slips?: number) =>
    judged({ ...sounds, piece, judging: { tolerance, hand, slips }, home })
  const [usual, strict, slipping] = await Promise.all([marksAt(0.5), marksAt(0.3), marksAt(0.5, 10)])
  const notesIn = (marks: Mark[]) => marks.filter(({ isRest }) => !isRest)
  const shares = [falseIn(notesIn(usual)), falseIn(notesIn(strict)), overlookedIn(slipping)]
  const takes = piece.takes.map(({ player }) => falseIn(notesIn(usual).filter((mark) => mark.player === player)))
  const others = [home?.hasBothHands && 'both play', home?.hasPedal && 'pedal'].filter(Boolean)
  const name = [`${piece.id}${hand ? `, ${hand} hand` : ''}`, ...others].join(', ')
  const figures = shares.map((share) => percent(share).padStart(14)).join('')
  return `${name.padEnd(56)}${figures}  ${percent(Math.max(...takes))}`
}

const say = (name: string, [wrong, overlooked]: [string, string]) =>
  console.log(`${name.padEnd(56)}${wrong.padStart(8)}${overlooked.padStart(14)}`)

const HOME_FIGURES = ['false', 'overlooked', 'red rests', 'red at first']
function sayHome(name: string, marks: Mark[]) {
  const [rests, notes] = [true, false].map((isRest) => marks.filter((mark) => mark.isRest === isRest)) as [
    Mark[],
    Mark[],
  ]
  const shares = [falseIn(notes), overlookedIn(marks), falseIn(rests), shareOf(notes, ({ wasRed }) => wasRed)]
  const byInstrument = [...new Set(notes.map(({ instrument }) => instrument))].map((name) => {
    return { name, share: falseIn(notes.filter(({ instrument }) => instrument === name)) }
  })
  const worst = byInstrument.reduce((worst, other) => (other.share > worst.share ? other : worst))
  const figures = [...shares.map((share) => percent(share).padStart(14)), `  ${worst.name} ${percent(worst.share)}`]
  console.log(`${name.padEnd(56)}${figures.join('')}`)
}

const percent = (share: number) => `${share.toFixed(1)} %`
const shareOf = (marks: Mark[], rule: (mark: Mark) => boolean) =>
  marks.length ? (100 * marks.filter(rule).length) / marks.length : 0
const falseIn = (marks: Mark[]) =>
  shareOf(
    marks.filter(({ isMistake }) => !isMistake),
    ({ isMarkedRight }) => !isMarkedRight,
  )
const overlookedIn = (marks: Mark[]) =>
  shareOf(
    marks.filter(({ isMistake }) => isMistake),
    ({ isMarkedRight }) => isMarkedRight,
  )
const figures = (marks: Mark[]): [string, string] => [percent(falseIn(marks)), percent(overlookedIn(marks))]

function judged(job: Job): Promise<Mark[]> {
  const worker = fork(fileURLToPath(new URL('marks/worker.ts', import.meta.url)), { execArgv: ['--import', 'tsx'] })
  worker.send(job)
  return new Promise((resolve, reject) => {
    worker.once('message', (marks) => resolve(marks as Mark[]))
    worker.once('exit', (code) => reject(new Error(`judging ended with ${code}`)))
  })
}

/** The app's own clicks, as they leave the phone. */
async function clicksOf(chrome: Browser, origin: string): Promise<Clicks> {
  const page = await freshPhone(chrome, origin)
  const frame = await playSounds(page)
  const soundOf = (note: 'metro--len1di' | 'metro--len1da', countsIn: boolean) =>
    frame.evaluate(async (click) => Array.from((await sounds.rendered('Horn', [click])).subarray(0, 9600)), {
      note,
      gain: 1,
      countsIn,
    })
  const both = async (countsIn: boolean) => ({
    strong: await soundOf('metro--len1di', countsIn),
    weak: await soundOf('metro--len1da', countsIn),
  })
  const clicks = { countIn: await both(true), during: await both(false) }
  await page.context().close()
  return clicks
}
