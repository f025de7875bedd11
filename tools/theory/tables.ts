import { keyNameOf, MAJOR, MINOR } from '../../src/webviews/musicTheory/shared/tables/keys'
import { stack } from '../../src/webviews/musicTheory/shared/tables/steps'
import type { StaffPicture } from '../../src/webviews/musicTheory/notation/drawing/drawStaff'
import type { ToneNote } from '../../src/webviews/musicTheory/shared/records'
import { add, picture, staff, type Picture } from './sheet'

const C = { tone: 'C', pitch: '4', sharp: '' }
const signed = (name: string) => name.replace('#', '♯').replace(/^b(?=.)/, '♭')

interface Cell {
  name: string
  hint: string
  staff: StaffPicture
}
const chord = (intervals: string): StaffPicture => ({
  layout: 'chord',
  items: stack(C, intervals).map((note) => ({ ...note, duration: '1' }) as ToneNote),
})

const INTERVALS = '纯一 小二 大二 小三 大三 纯四 增四 减五 纯五 小六 大六 小七 大七 纯八'
  .split(' ')
  .map((name, i): Cell => {
    // a fourth and a fifth are six semitones wide
    const semitones = i < 7 ? i : i - 1
    const tones = String(semitones / 2).replace(/^0?(\d*)\.5$/, '$1½')
    return { name: `${name}度`, hint: `音数 ${tones}`, staff: chord(name) }
  })

const CHORDS = [
  ['大三和弦', '大三 纯五', '下大上小'],
  ['大六和弦', '小三 小六', '三音在下'],
  ['大四六和弦', '纯四 大六', '五音在下'],
  ['小三和弦', '小三 纯五', '下小上大'],
  ['小六和弦', '大三 大六', '三音在下'],
  ['小四六和弦', '纯四 小六', '五音在下'],
  ['减三和弦', '小三 减五', '两个小三度'],
  ['减六和弦', '小三 大六', '三音在下'],
  ['减四六和弦', '增四 大六', '五音在下'],
  ['增三和弦', '大三 增五', '两个大三度'],
  ['增六和弦', '大三 小六', '三音在下'],
  ['增四六和弦', '减四 小六', '五音在下'],
].map(([name = '', intervals = '', hint = '']): Cell => ({ name, hint, staff: chord(intervals) }))

const KEYS = MAJOR.map((major, i): Cell => {
  const name = `${signed(major)}大调/${signed(MINOR[i]!)}小调`
  const count = i < 8 ? i : i - 7
  return { name, hint: count ? `${count} 个${i < 8 ? '升' : '降'}号` : '没有升降号', staff: { key: keyNameOf(major) } }
})

/** What pupils look up: every signature, interval and triad. */
export const drawTables = (): Picture[] => [
  drawTable('keys', '调号', KEYS),
  drawTable('intervals', '音程（从 C 向上）', INTERVALS),
  drawTable('chords', '三和弦和它的转位（从 C 向上）', CHORDS),
]

function drawTable(name: string, title: string, cells: Cell[]): Picture {
  const { host, file } = picture(`theory/tables/${name}.png`, 390)
  add(host, 'h1', title)
  const grid = add(host, 'div', '', 'three')
  for (const cell of cells) {
    const place = add(grid, 'figure')
    staff(place, { scale: 0.8, height: 90, ...cell.staff })
    add(place, 'b', cell.name)
    add(place, 'small', cell.hint)
  }
  return { file, id: host.id }
}
