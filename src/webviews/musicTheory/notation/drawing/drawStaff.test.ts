// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { drawStaff, type StaffPicture } from './drawStaff'
import { parseNotes, withBarLines } from '../../shared/parseNotes'

const SIGNS: Record<string, string> = { '\uE262': '#', '\uE260': 'b', '\uE261': 'n', '\uE0A2': 'o', '\uE0A4': '•' }

/** The accidentals and heads that stand on the stave. */
function signs(notes: string, picture: StaffPicture = {}) {
  const host = document.createElement('div')
  const drawn = drawStaff(host, { ...picture, items: parseNotes(notes) })
  const texts = [...host.querySelectorAll('text')].flatMap(({ textContent }) => [...(textContent ?? '')])
  return { drawn, signs: texts.map((sign) => SIGNS[sign] ?? '').join('') }
}

it.each<[string, StaffPicture, string]>([
  ['#F4 A4 bC5', {}, '#oobo'],
  ['#C4 #C4', { layout: 'chord' }, 'oo#'],
  ['nE4', { layout: 'column', key: 'Eb' }, 'bbbno'],
  ['#F4/4 | G4/4', { layout: 'row', room: () => 25 }, '#••'],
])('draws %s', (notes, picture, expected) => {
  expect([...signs(notes, picture).signs].sort()).toEqual([...expected].sort())
})

it('tells where each item and head stands', () => {
  const { columns, heads } = signs('C4/4 | E4+G4/2', { layout: 'music', scale: 2 }).drawn
  expect(columns).toHaveLength(3)
  // a ledger line below, then the two lowest lines
  expect(heads.map(({ y }) => y)).toEqual([180, 160, 140])
})

it('lets bar lines follow the notes that say so', () => {
  const [first, last] = parseNotes('C4/4 D4/4') as { tone: string }[]
  const notes = [
    { ...first, BarLine: 1 },
    { ...first, BarLine: -1 },
    { ...last, barLine: '1' },
  ]
  expect(withBarLines(notes as Parameters<typeof withBarLines>[0]).map((item) => item === 'barLine')).toEqual([
    false,
    true,
    false,
    false,
    true,
  ])
})
