import type { Instrument } from '../instruments'
import { type Note, type Sheet } from '../sheet'
import { accompany } from './accompaniment'
import { toBars } from './rules'
import { composeScale } from './scales'
import { composeWork } from './works'

/** What the app can show but no piece here holds, for development and tests: `Violin-test-cadenza`. */
export function rareCase(id: string, instrument: Instrument): Sheet | undefined {
  const [name = '', test, kind = '', ...more] = id.split('-')
  if (test !== 'test' || more.length || !Object.hasOwn(CASES, kind)) return
  const scale = composeScale({ id, name, instrument: name, level: 1, kind: 'scale', key: 'C', octaves: 1 }, instrument)
  return CASES[kind as keyof typeof CASES](scale, instrument)
}

const CASES = {
  rest: (scale: Sheet): Sheet => insert(scale, [{ pitches: [], length: 8 }]),

  cadenza(scale: Sheet): Sheet {
    const run = scale.bars.flatMap(({ staves }) => staves[0]!).map((note) => ({ ...note, length: 1 / 8 }))
    return insert(scale, run, 'cadenza')
  },

  tempo(scale: Sheet): Sheet {
    const [first, second, ...rest] = scale.bars
    const run = rest.flatMap(({ staves }) => staves[0]!)
    const notes = run.map((note, i): Note => {
      const length = i === run.length - 1 ? 3 / 4 : note.length
      return { ...note, length, ...(i === 0 && { tempo: 1.5 }) }
    })
    const bars = toBars(notes, [3, 4])
    Object.assign(bars[0]!, { metre: [3, 4], words: 'Più mosso' })
    return { ...scale, bars: [first!, second!, ...bars] }
  },

  voices(_scale: Sheet, instrument: Instrument): Sheet {
    const { clef, low } = instrument
    const sheet = accompany(composeWork({ melody: '欢乐颂', level: 1 }, instrument), { clef, low, level: 1 })
    const roles = ['melody', 'accompaniment'] as const
    return {
      ...sheet,
      bars: sheet.bars.map((bar) => ({
        ...bar,
        staves: bar.staves.map((notes, staff) => notes.map((note) => ({ ...note, role: roles[staff] }))),
      })),
    }
  },

  picture: (scale: Sheet): Sheet => ({ ...scale, asPicture: true }),
}

function insert(sheet: Sheet, notes: Note[], type?: 'cadenza'): Sheet {
  const [first, ...rest] = sheet.bars
  return { ...sheet, bars: [first!, { staves: [notes], ...(type && { type }) }, ...rest] }
}
