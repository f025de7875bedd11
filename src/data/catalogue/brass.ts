import { Catalogue } from './build'
import { keys, studies, works, type Entry } from './entries'
import { suite, windLevel } from './woodwinds'

const LISTS = 'A1 A2 B1 B2'
/** A theme with variations, each an entry of its own. */
const theme = (name: string, count: number): Entry[] =>
  Array.from({ length: count }, (_, i) => ({
    name: i ? `${name} 变奏${i}` : `${name} 主题`,
    kind: 'work',
    melody: '欢乐颂',
    ...(i && { variation: i }),
  }))

const trumpetKeys = ['C/a', 'F/d', 'G/e', 'D/b', 'A/f#', 'Eb/c', 'Ab/f', 'B/g#', 'F#/d#', 'Db/bb']
const trumpetLevel = (i: number, early: string, etudes: number | string, pieces: number | string[]) =>
  windLevel(keys(trumpetKeys[i]!, i < 5 ? early : 'Ss'), studies(etudes), works(pieces), i < 5 ? '音阶' : '音阶与琶音')

export const trumpet = new Catalogue('Trumpet', '小号')
  .add(
    'sy',
    trumpetKeys.map((_, i) => trumpetLevel(i, 'S1S2s1s2', 4, 2)),
  )
  .add(
    'syx',
    trumpetKeys.map((_, i) =>
      trumpetLevel(i, 'SAsa', i < 6 ? LISTS : 3, i < 2 ? 3 : i === 3 ? [...suite(2), '{}'] : 2),
    ),
  )

const hornVersions: Record<number, string> = { 3: '1', 4: '2', 6: '1', 8: '2' }
const hornEtudes = [
  [...studies(3), ...theme('练习曲4', 3)],
  [...theme('练习曲1', 8), ...studies('2 3 4')],
  studies(4),
  studies(4),
  studies(3),
  studies(3),
  studies(3),
  studies(2),
  studies(2),
  studies(2),
]

export const horn = new Catalogue('Horn', '圆号')
  .add(
    'sy',
    ['C/a', 'D/b', 'C/a', 'D/b', 'Eb/c', 'Ab/f#', 'A/f#', 'A/f#', 'B/g#', 'B/g'].map((pair, i) =>
      windLevel(keys(pair, i === 4 ? 'Sg' : 'Sh'), studies(4), works(2)),
    ),
  )
  .add(
    'syx',
    ['C/a', 'D/b', 'Eb/c', 'E/c#', 'F/d', 'F#/d#', 'G/e', 'Ab/f', 'A/f#', 'B/g'].map((pair, i) => ({
      ...(hornVersions[i] && { version: hornVersions[i] }),
      ...windLevel(keys(pair, 'Sh'), hornEtudes[i]!, works(i < 7 ? 2 : 1)),
    })),
  )

const FULL = 'SAnhma'
const WITH_CHORDS = 'SADnhmao'

export const trombone = new Catalogue('Trombone', '长号')
  .add(
    'syx',
    ['C/a', 'F/d', 'G/e', 'Bb/g', 'E/c', 'D/b', 'Ab/f', 'A/f#', 'E/c#', 'Db/bb'].map((pair, i) =>
      windLevel(
        keys(pair, i > 6 ? WITH_CHORDS : i === 1 || i === 2 ? 'SAnhm' : FULL),
        studies(LISTS),
        works(i === 4 ? [...suite(3, 'A 组曲'), 'B {}'] : i < 5 ? ['A {}', 'B {}'] : 2),
      ),
    ),
  )
  .add(
    'sy',
    ['C', 'F/d', 'G/e', 'Bb/g', 'D/b', 'E/c', 'Ab/f', 'A/f#', 'Db/bb', 'Gb/eb'].map((pair, i) =>
      windLevel(keys(pair, i === 0 ? 'S' : i < 8 ? 'Snhm' : i === 8 ? 'Xx' : 'Yy'), studies(2), works(1)),
    ),
  )

export const euphonium = new Catalogue('Euphonium', '次中音号,上低音号')
  .add(
    'sy',
    [
      ...['C/a', 'D/b', 'Eb/c', 'E/c#', 'F/d'].map((pair) => keys(pair, FULL)),
      keys('F#/d#', 'Xs'),
      keys('G/e', 'Ss'),
      keys('Ab/f', 'SADsmao'),
      [...keys('A Bb', 'S'), ...keys('/f#', 's')],
      keys('B/g# C/a', 'Ss'),
    ].map((scales) => windLevel(scales, studies(2), works(1))),
  )
  .add(
    'syx',
    [
      keys('C/a', FULL),
      keys('F/d', 'Xnhma'),
      keys('G/e', 'Xnhma'),
      keys('Bb/g', FULL),
      keys('D/b', 'Xg'),
      keys('Eb/c', 'SAha'),
      keys('A/f#', 'SAnhm'),
    ].map((scales) => windLevel(scales, studies(LISTS), works(2))),
  )

export const tuba = new Catalogue('Tuba', '大号')
  .add(
    'sy',
    [
      ...['C/a', 'D/b', 'Eb/c', 'E/c#', 'F/d'].map((pair) => keys(pair, FULL)),
      keys('F#/d#', 'Xx'),
      keys('G/e', 'Xgw'),
      keys('Ab/f', 'SADhmao'),
      keys('A/f# Bb/g', 'SBsb'),
      keys('B/g# C/a', 'SBsb'),
    ].map((scales) => windLevel(scales, studies(2), works(1))),
  )
  .add(
    'syx',
    ['C/a', 'F/d', 'G/e', 'Bb/g', 'D/b', 'Eb/c', 'Ab/f', 'A/f#', 'E/c#', 'Db/bb'].map((pair, i) =>
      windLevel(
        keys(pair, i > 6 ? WITH_CHORDS : i === 1 || i === 2 ? 'Xnhw' : FULL),
        studies(i === 3 ? 'A2 A2 B1 B2' : LISTS),
        works(2),
      ),
    ),
  )
