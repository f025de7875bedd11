import type { TypeCode } from '../../shared/codes'
import type { NoteNameAnswer } from '../../shared/records'

/** A row of answer keys: what they say, how many stand side by side, which part of a note name they give. */
export interface Keys {
  columns: number
  keys: { label: string; value: string }[]
  slot: keyof NoteNameAnswer
}

const rows = (columns: number, texts: string, slot: Keys['slot'] = 'keyName'): Keys => ({
  columns,
  slot,
  keys: texts.split(' ').map((text) => ({ label: text, value: text })),
})

const LETTERS = rows(7, 'C D E F G A B c d e f g a b')
const GROUPS = rows(5, '1 2 3 4 5', 'group')
const ACCIDENTALS: Keys = {
  columns: 2,
  slot: 'accidental',
  keys: [
    { label: '♭', value: 'b' },
    { label: '♯', value: '#' },
  ],
}

/** What each question is answered with. */
export const KEYS: Partial<Record<TypeCode, Keys[]>> = {
  pitchIdentify: [GROUPS, LETTERS, ACCIDENTALS],
  keySignatureIdentify: [LETTERS, ACCIDENTALS],
  intervaIdentify: [rows(7, '大二 大三 纯四 纯五 大六 大七 纯八 小二 小三 增四 减五 小六 小七 纯一')],
  chordIdentify: [rows(6, '大三 大六 大四六 小三 小六 小四六 减三 减六 减四六 增三 增六 增四六')],
  scaleIdentify: [rows(2, '大调 自然小调 和声小调 旋律小调')],
}

/** The parts of a note name; every other name is a whole. */
export const nameParts = (content: unknown): NoteNameAnswer => ({
  keyName: '',
  group: '',
  accidental: '',
  ...(typeof content === 'string' ? { keyName: content } : (content as object)),
})
