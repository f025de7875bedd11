import { melodyAt, MELODIES, SONGS } from '../../../src/data/catalogue/build'
import { pieceOf } from '../../../src/data/catalogue/pieces'
import type { Piece } from '../../../src/data/catalogue/types'
import { type Instrument, INSTRUMENTS } from '../instruments'
import { midiOf } from '../pitch'
import { type Bar, type Note, PHRASE, type Sheet } from '../sheet'
import { accompany } from './accompaniment'
import { rareCase } from './rareCases'
import { composeScale } from './scales'
import { composeStudy } from './studies'
import { composeWork } from './works'

/** The music behind a score id, always the same: takes kept on a phone point into it. */
export function compose(id: string): Sheet | undefined {
  const name = id.split('-')[0]!
  if (!Object.hasOwn(INSTRUMENTS, name)) return
  const instrument = INSTRUMENTS[name]!
  const rare = rareCase(id, instrument)
  if (rare) return finish(rare, 1, instrument)

  const piece = pieceOf(id) ?? unlisted(id, name)
  const sheet = composePiece(piece, instrument)
  const { level } = piece
  const { leftHand } = instrument
  return finish(leftHand ? accompany(sheet, { clef: 'bass', low: leftHand, level }) : sheet, level, instrument)
}

const ALBUMS = [...MELODIES, ...SONGS]

/** Albums bring ids that no catalogue holds; the number at the end of one names its melody, as its title does. */
function unlisted(id: string, instrument: string): Piece {
  const number = Number(/-(\d+)$/.exec(id)?.[1] ?? 1)
  const melody = melodyAt(number + ALBUMS.length - 1, ALBUMS)
  return { id, name: '', instrument, level: 4, kind: 'work', melody }
}

function composePiece(piece: Piece, instrument: Instrument): Sheet {
  if (piece.kind === 'work') return composeWork(piece, instrument)
  return piece.kind === 'study' ? composeStudy(piece, instrument) : composeScale(piece, instrument)
}

function finish(sheet: Sheet, level: number, instrument: Instrument): Sheet {
  if (instrument.clef === 'percussion') return { ...sheet, signature: 0, bars: sheet.bars.map(onOneLine) }
  return { ...sheet, bars: withClefs(sheet.bars, level, instrument) }
}

const MIDDLE_LINE = { letter: 34, alter: 0 }
const onOneLine = (bar: Bar): Bar => ({
  ...bar,
  staves: bar.staves.map((notes) =>
    notes.map((note): Note => ({ ...note, pitches: note.pitches.length ? [MIDDLE_LINE] : [] })),
  ),
})

/** Pupils learn a second clef late. */
const EXPERIENCED = 5

/** Semitones above where its bars begin from which on the high clef helps a single bar, too. */
const FAR = 5

/** A scale changes its clef as it climbs, a longer piece only from phrase to phrase, and hardly one for a single bar. */
function withClefs(bars: Bar[], level: number, { highClef }: Instrument): Bar[] {
  if (!highClef || level < EXPERIENCED) return bars
  const length = bars.length > 2 * PHRASE ? PHRASE : 1
  const heights = bars.map((_, bar) => {
    const first = bar - (bar % length)
    const notes = bars.slice(first, first + length).flatMap(({ staves }) => staves[0]!)
    const heights = notes.flatMap(({ pitches }) => pitches.map(midiOf))
    return heights.reduce((sum, height) => sum + height, 0) / heights.length - highClef.from
  })
  const isHigh = (bar: number) => heights[bar]! >= 0
  return bars.map((bar, i) =>
    isHigh(i) && (isHigh(i - 1) || isHigh(i + 1) || heights[i]! >= FAR) ? { ...bar, clef: highClef.clef } : bar,
  )
}
