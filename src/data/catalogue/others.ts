/*
 * Builds the catalogues of piano, percussion and classical guitar from short count tables, with
 * one level for each grade title in the first two. The guitar has a single empty level that cannot
 * be chosen yet.
 */
import { Catalogue, gradeTitles } from './build'
import { works, type Entry } from './entries'

const etudeFirst = [2, 4, 6, 7, 8, 9]
const etude: Entry = { name: '练习曲', kind: 'study' }

export const piano = new Catalogue('Piano', '钢琴').add(
  'sy',
  gradeTitles().map((_, i) => ({
    groups: [['乐曲', etudeFirst.includes(i + 1) ? [etude, ...works(2)] : works(3)]],
  })),
)

const ORDINALS = ['一', '二', '三', '四', '五', '六', '七', '八']
const percussionCounts = [5, 8, 5, 4, 3, 2, 4, 2, 2, 2]

export const percussion = new Catalogue('Percussion', '打击乐').add(
  'sy',
  gradeTitles().map((title, i) => ({
    groups: [
      [
        `第${title}`,
        works(
          Array.from({ length: percussionCounts[i]! }, (_, n) => {
            // The seventh grade pairs its pieces: n = 0 to 3 gives 一, 一, 二, 二.
            const ordinal = ORDINALS[i === 6 ? Math.floor(n / 2) : n]
            const bare = i === 9 || (i === 8 && n === 0)
            return bare ? `第${ordinal}首` : `第${ordinal}首 {}`
          }),
        ),
      ],
    ],
  })),
)

export const classicalGuitar = new Catalogue('ClassicalGuitar', '古典吉他').add('sy', [
  { noshowFlag: true, groups: [] },
])
