import { existsSync } from 'node:fs'
import { describe, expect, it } from 'vitest'
import { builtInMusicJSON, examTypes, musicTotal, pieceOf, type ExamType } from '.'
import { builtInHandPosition } from '../handPosition'
import { MusicTotalDefault } from './fallback'

const catalogue = (name: string) => examTypes[name]!
const levels = (type: ExamType) => type.content[0]!.level

describe('built-in catalogues', () => {
  // exam type: levels, items, sub-items
  it.each(
    `
    Violin sy 12 48 279 | Cello sy 13 53 197 | Cello syx 10 25 45 | Cello syx2 10 26 45 | Cello syx3 10 26 45
    Viola sy 2 3 9 | Contrabass sy 2 3 9 | Clarinet sy 10 30 111 | Clarinet syx 10 30 74 | Oboe sy 10 30 48
    Oboe syx 10 30 86 | Flute sy 10 30 72 | Flute syx 10 30 72 | Flute yh 1 2 50 | Bassoon sy 10 30 75
    Bassoon syx 10 30 87 | Saxophone sy 10 30 197 | Saxophone syx 10 30 127 | TenorSaxophone sy 10 30 197
    TenorSaxophone syx 10 30 127 | Horn sy 10 30 80 | Horn syx 10 30 77 | Trumpet sy 10 30 90 | Trumpet syx 10 30 89
    Trombone syx 10 30 126 | Trombone sy 10 30 63 | Euphonium sy 10 30 78 | Euphonium syx 7 21 75 | Tuba sy 10 30 88
    Tuba syx 10 30 122 | Piano sy 10 10 30 | Percussion sy 10 10 37 | ClassicalGuitar sy 1 0 0`
      .split(/[|\n]/)
      .map((row) => row.trim())
      .filter(Boolean)
      .map((row) => row.split(' ') as [string, string, string, string, string]),
  )('%s %s', (instrument, code, ...counts) => {
    const type = catalogue(instrument).find((type) => type.typeNameEng === code)!
    const items = levels(type).flatMap((level) => level.trainList)
    const pieces = items.flatMap((item) => item.scaleList!)
    expect([levels(type).length, items.length, pieces.length]).toEqual(counts.map(Number))
    levels(type).forEach((level, l) =>
      level.trainList.forEach((item, n) => {
        expect(item.id).toBe(`${instrument}-${code}-${l + 1}-${n + 1}`)
        item.scaleList!.forEach((piece, m) => {
          expect(piece.id).toBe(`${item.id}-${m + 1}`)
          expect(pieceOf(piece.id)).toMatchObject({ name: piece.name, instrument })
        })
      }),
    )
  })

  it('counts per level stay those of the syllabi', () => {
    const counts = (instrument: string, type: number) =>
      levels(catalogue(instrument)[type]!)
        .map((level) => level.trainList.map((item) => item.scaleList!.length).join('/'))
        .join(' ')
    expect(counts('Violin', 0)).toBe(
      '3/2/8/2 3/3/5/4 3/9/5/4 4/10/4/5 4/10/5/3 4/10/6/3 4/7/3/4 10/10/4/6 10/11/4/5 10/10/4/4 10/9/3/5 10/9/3/5',
    )
    expect(counts('Horn', 1)).toBe('2/6/2 2/11/2 2/4/2 2/4/2 2/3/2 2/3/2 2/3/2 2/2/1 2/2/1 2/2/1')
    expect(counts('Bassoon', 1)).toBe('6/2/2 7/2/2 5/2/2 7/2/2 7/2/2 7/2/2 2/2/2 2/2/2 2/2/2 2/2/2')
    expect(counts('Tuba', 0)).toBe('6/2/1 6/2/1 6/2/1 6/2/1 6/2/1 2/2/1 3/2/1 7/2/1 8/2/1 8/2/1')
    expect(counts('Oboe', 1)).toBe('2/4/8 2/4/2 2/4/2 3/4/4 6/3/8 2/3/2 2/3/2 2/2/1 2/2/1 1/2/1')
  })

  it('the tenor saxophone has the saxophone’s syllabus under its own names', () => {
    const renamed = JSON.stringify(catalogue('TenorSaxophone'))
      .replaceAll('TenorSaxophone', 'Saxophone')
      .replaceAll('次中音萨克斯', '萨克斯')
    expect(JSON.parse(renamed)).toEqual(catalogue('Saxophone'))
  })

  it('level versions keep the type they are stored with', () => {
    const version = (name: string, type: number, level: number) => levels(catalogue(name)[type]!)[level - 1]!.version
    expect([version('Violin', 0, 12), version('Cello', 3, 9), version('Flute', 2, 1)]).toEqual(['2', 1, 3])
    expect([4, 5, 7, 9].map((level) => version('Horn', 1, level))).toEqual(['1', '2', '1', '2'])
  })

  it('a piece is as hard as its level’s title says, wherever the level stands', () => {
    const grade = (id: string) => pieceOf(id)!.level
    expect([grade('Violin-sy-2-1-1'), grade('Violin-sy-3-1-1'), grade('Violin-sy-12-1-1')]).toEqual([1, 1, 10])
    expect([grade('Viola-sy-2-1-1'), grade('Flute-yh-1-1-1'), grade('Tuba-sy-7-1-1')]).toEqual([9, 8, 7])
  })

  it('the fallback holds two small catalogues, whose pieces have scores of their names', () => {
    const shape = MusicTotalDefault.map(({ info }) =>
      levels(info[0]!).map(({ font, trainList }) =>
        [font, ...trainList.map((item) => item.scaleList!.length)].join(' '),
      ),
    )
    expect(shape).toEqual([
      ['一级 1 2 8', '二级 4 2 3'],
      ['启蒙级 3 2 8 2', '基础级 3 3 5 4'],
    ])
    const [trombone, violin] = MusicTotalDefault.map(({ info }) =>
      levels(info[0]!).flatMap(({ trainList }) => trainList.flatMap((item) => item.scaleList!)),
    )
    for (const { id, name } of [...trombone!, ...violin!]) expect(pieceOf(id)?.name, id).toBe(name)
    expect(violin![0]).toMatchObject({ marginTop: '0', zoom: '0.7', between: '7' })
    expect(levels(catalogue('Violin')[0]!)).toHaveLength(12)
    expect(catalogue('Violin')[0]!.content[0]!.level[0]!.trainList[0]!.scaleList![0]).not.toHaveProperty('zoom')
  })

  const offered = builtInMusicJSON.version.resourceList.resourceList.map(({ resName }) => resName)

  it.each(musicTotal)('$engName has its pictures, and its catalogue a version', ({ engName }) => {
    for (const picture of [engName, `${engName}bg`])
      expect(existsSync(`public/static/musician/${picture}.png`), picture).toBe(true)
    expect(offered).toContain(`${engName}.json`)
  })

  it.each(Object.keys(builtInHandPosition))('phones are offered the fingerings of the %s', (name) => {
    expect(offered).toContain(`${name}HP.zip`)
  })
})
