import { nameOf } from '../music'
import { stack } from './steps'

/** By the intervals above the first note. */
const MODES: Record<string, string> = {
  宫: '大二 大三 纯五 大六 纯八',
  商: '大二 纯四 纯五 小七 纯八',
  角: '小三 纯四 小六 小七 纯八',
  徵: '大二 纯四 纯五 大六 纯八',
  羽: '小三 纯四 纯五 小七 纯八',
}

/** The first note, the mode asked for, the modes that are shown: all of them begin on that note. */
const QUESTIONS = [
  'C 角 宫羽角徵',
  'D 宫 商羽宫徵',
  'E 商 徵羽商角',
  'F 商 宫角商羽',
  'G 宫 宫商徵羽',
  'A 徵 宫角羽徵',
  'B 商 商角羽徵',
  'bE 徵 宫商羽徵',
  'bB 徵 徵宫羽角',
  '#F 商 徵商宫羽',
  '#C 羽 角羽徵商',
  'C 宫 宫商徵角',
  'D 角 宫商角徵',
  'E 羽 角商宫羽',
  'F 角 羽角商徵',
  'G 角 宫商羽角',
  'A 宫 羽宫徵角',
  'B 羽 宫羽徵商',
  'bB 羽 商徵宫羽',
  '#F 徵 徵羽宫商',
]

export const pentatonic = QUESTIONS.map((text) => {
  const [tonic = '', asked = '', modes = ''] = text.split(' ')
  return { tonic, asked, modes: [...modes] }
})

/** "bE" and "徵" → ["bE4", "F4", …]: what the pictures show. */
export const modeOn = (tonic: string, mode: string) =>
  stack({ tone: tonic.slice(-1), pitch: '4', sharp: tonic.slice(0, -1) }, MODES[mode]!).map((note) => nameOf(note!))
