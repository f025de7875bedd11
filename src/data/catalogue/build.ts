import type { Entry } from './entries'
import type { ExamLevel, ExamType, Piece } from './types'

/** A group of a level: its heading and its pieces. */
export type Group = [heading: string, entries: Entry[]]
export interface Level extends Pick<ExamLevel, 'version' | 'noshowFlag'> {
  groups: Group[]
}

const BOARDS = {
  sy: '上海音乐学院',
  syx: '上海音乐家协会',
  syx2: '上海音乐家协会第二套',
  syx3: '上海音乐家协会第三套',
  yh: '英皇',
}
const GRADES = ['一', '二', '三', '四', '五', '六', '七', '八', '九', '十']
export const gradeTitles = (count = 10) => GRADES.slice(0, count).map((grade) => `${grade}级`)

/** The melodies that works are made of; a level uses each before one comes again. */
export const MELODIES = ['欢乐颂', '小星星', '茉莉花', '小步舞曲', '友谊地久天长', '摇篮曲', '绿袖子', '划船']
export const melodyAt = (place: number, melodies = MELODIES) => melodies[place % melodies.length]!
/** Those with rests, ties over the bar line and upbeats. Only albums have them: other ids keep their music. */
export const SONGS = ['布谷鸟', '山谷回声', '晚风圆舞曲', '放学路上']

/** Builds a catalogue from its levels: ids follow from positions. */
export class Catalogue {
  readonly types: ExamType[] = []
  readonly pieces = new Map<string, Piece>()

  constructor(
    private readonly engName: string,
    private readonly name: string,
  ) {}

  add(board: keyof typeof BOARDS, levels: Level[], titles = gradeTitles(levels.length)): this {
    this.types.push({
      typeName: BOARDS[board],
      typeNameEng: board,
      content: [
        {
          musicInstrumentName: this.name,
          musicInstrument: this.engName,
          level: levels.map((level, i) => this.level(level, titles[i]!, `${this.engName}-${board}-${i + 1}`, i + 1)),
        },
      ],
    })
    return this
  }

  private level({ groups, ...fields }: Level, font: string, key: string, number: number): ExamLevel {
    let next = number
    const piece = (entry: Entry, id: string) => {
      const melody = entry.kind === 'work' ? (entry.melody ?? melodyAt(next++)) : undefined
      const name = entry.name.replace('{}', melody ?? '')
      const grade = Math.max(1, GRADES.indexOf(font[0]!) + 1)
      this.pieces.set(id, { ...entry, ...(melody && { melody }), id, name, instrument: this.engName, level: grade })
      return { id, name }
    }
    return {
      font,
      ...fields,
      trainList: groups.map(([name, entries], item) => ({
        id: `${key}-${item + 1}`,
        name,
        scaleList: entries.map((entry, i) => piece(entry, `${key}-${item + 1}-${i + 1}`)),
      })),
    }
  }
}
