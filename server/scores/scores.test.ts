import Fastify, { type FastifyInstance } from 'fastify'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { createDecipheriv } from 'node:crypto'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { unzipSync } from 'fflate'
import sharp from 'sharp'
import { afterAll, beforeAll, describe, expect, it } from 'vitest'
import { MELODIES, SONGS } from '../../src/data/catalogue/build'
import { musicTotal } from '../../src/data/catalogue/instruments'
import { catalogues } from '../../src/data/catalogue/pieces'
import { builtInHandPosition } from '../../src/data/handPosition'
import type { ScoreFile, ScoreInfo } from '../../src/data/score'
import { openStore } from '../backend/store'
import { readSettings } from '../ground/settings'
import { compose } from './compose/compose'
import { meiOf, metreAt } from './engrave/mei'
import { INSTRUMENTS } from './instruments'
import { midiOf } from './pitch'
import { scoreRoutes } from './routes'
import { barLength, fullBar, lengthOf } from './sheet'

const dataDir = mkdtempSync(join(tmpdir(), 'scores-'))
let server: FastifyInstance
beforeAll(async () => {
  const settings = { ...readSettings({}), dataDir, resourcePackage: 147 }
  const store = openStore(settings)
  server = Fastify().addHook('onClose', () => store.close())
  await server.register(scoreRoutes, { store, settings })
})
afterAll(async () => {
  await server.close()
  rmSync(dataDir, { recursive: true })
})

const get = (path: string) => server.inject(`/scores/${path}`)

async function load(id: string): Promise<ScoreFile> {
  const { body } = await get(`cloudMusicXML/${id}.d?ver=123456`)
  const decipher = createDecipheriv('des-ede3-cbc', 'abcdefgh'.repeat(3), '12345678')
  return JSON.parse(decipher.update(body, 'base64', 'utf8') + decipher.final('utf8'))
}

/** The start of each bar as the app finds it: where the first note of the last step of the bar before ends. */
function playedBars({ noteInfo, measureInfo, playQueue }: ScoreInfo) {
  let tick = 300
  return (playQueue ?? measureInfo.map(({ measureNo }) => ({ no: measureNo }))).map(({ no }) => {
    const notes = noteInfo.filter(({ currentMeasureIndex }) => currentMeasureIndex === no)
    const last = notes.find((note) => note.tick === notes.at(-1)!.tick)!
    const start = tick
    tick += last.tick - notes[0]!.tick + 1024 * last.realValue
    return { no, start, length: tick - start }
  })
}

const METRES: Record<string, number> = { '4/4': 1024, '2/4': 512, '3/4': 768, '6/8': 768 }

describe.each([
  ['a scale', 'Cello-sy-13-1-5', '4/4', 8],
  ['a repeated melody', 'Bassoon-sy-1-3-1', '2/4', 32],
  ['a pickup in 6/8', 'Trumpet-syx-6-3-1', '6/8', 17],
  ['a piano piece', 'Piano-sy-5-1-2', '6/8', 17],
  ['a study with a repeat', 'Clarinet-sy-5-2-3', undefined, 24],
])('%s', (_name, id, metre, barsPlayed) => {
  let score: ScoreInfo
  beforeAll(async () => {
    score = (await load(id)).score
  })

  it('is played without gaps', () => {
    const bars = playedBars(score)
    expect(bars).toHaveLength(barsPlayed)
    const { beatsPerMeasure, beatDuration, noteInfo } = score
    if (metre) expect(beatsPerMeasure * beatDuration * 1024).toBe(METRES[metre])
    const [first, ...others] = bars.slice(0, -1)
    for (const bar of others) expect(bar.length).toBe(beatsPerMeasure * beatDuration * 1024)
    expect(first!.length).toBeLessThanOrEqual(others[0]?.length ?? 1024)
    // written times run on through the first pass
    expect(noteInfo.find(({ currentMeasureIndex }) => currentMeasureIndex === 1)?.tick).toBe(300 + first!.length)
  })

  it('shows every note in the room of its line', () => {
    const { lineInfo, measureInfo, noteInfo, pageInfo } = score
    const bottom = (line = -1) => (lineInfo[line] ? lineInfo[line].y + lineInfo[line].height : 0)
    for (const { currentMeasureIndex, x, y, width, height } of noteInfo) {
      const bar = measureInfo[currentMeasureIndex]!
      expect(x).toBeGreaterThan(bar.x)
      expect(x + width).toBeLessThan(bar.x + bar.width)
      expect(y).toBeGreaterThan(bottom(bar.currentLineIndex - 1))
      expect(y + height).toBeLessThan(lineInfo[bar.currentLineIndex + 1]?.y ?? pageInfo.viewBoxHeight)
    }
    lineInfo.forEach(({ y }, line) => expect(y - bottom(line - 1)).toBeGreaterThanOrEqual(15))
  })

  it('links notes, steps and bars', () => {
    const { measureInfo, noteInfo, lineInfo } = score
    for (const bar of measureInfo) {
      const notes = noteInfo.slice(bar.startNoteIndex, bar.endNoteIndex + 1)
      expect(new Set(notes.map((note) => note.currentMeasureIndex))).toEqual(new Set([bar.measureNo]))
      expect(notes[0]!.currentStepIndex).toBe(bar.startStepIndex)
      expect(notes.at(-1)!.currentStepIndex).toBe(bar.endStepIndex)
      const line = lineInfo[bar.currentLineIndex]!
      expect(bar.measureNo).toBeGreaterThanOrEqual(line.startMeasureIndex)
      expect(bar.measureNo).toBeLessThanOrEqual(line.endMeasureIndex)
    }
  })
})

it('draws large what has few notes, and counts no pickup among the bars', async () => {
  const widthOf = async (id: string) => (await load(id)).score.pageInfo.viewBoxWidth
  const [few, many] = [await widthOf('Flute-sy-1-1-1'), await widthOf('Flute-sy-10-2-2')]
  // a staff is 6.84 high: 7 mm on a phone 14 cm wide
  expect(few).toBeLessThan(140)
  expect(many).toBeGreaterThan(1.3 * few)

  const numbers = (id: string) =>
    [...meiOf(compose(id)!).matchAll(/<measure [^>]* n="(\d+)"/g)].map(([, n]) => Number(n))
  expect(numbers('Trumpet-syx-6-3-1').slice(0, 3)).toEqual([0, 1, 2])
  expect(numbers('Flute-sy-1-1-1')).toEqual([1, 2, 3, 4])
})

it('puts the boxes exactly around the note heads', async () => {
  const { svg, score } = await load('Violin-sy-1-1-1')
  const { viewBoxWidth } = score.pageInfo
  const { data, info } = await sharp(Buffer.from(svg!), { density: (72 * 2100) / viewBoxWidth })
    .flatten({ background: '#fff' })
    .greyscale()
    .raw()
    .toBuffer({ resolveWithObject: true })
  const scale = info.width / viewBoxWidth
  for (const { x, y, width, height } of score.noteInfo.slice(0, -1)) {
    const middle = Math.round((y + height / 2) * scale) * info.width + Math.round((x + width / 2) * scale)
    expect(data[middle]).toBeLessThan(60)
  }
})

it('makes a page that keeps its lines under any id and without styles', async () => {
  const { svg } = await load('Violin-sy-1-1-1')
  expect(svg).not.toMatch(/<style|<rect|bbox/)
  expect(svg!.match(/ id="[^"]+"/g)!.every((id) => / id="E[0-9A-F]{3}"/.test(id))).toBe(true)
})

it('composes every piece of catalogue and albums in range, with bars that add up', () => {
  const faults = Object.entries(catalogues).flatMap(([name, { pieces }]) => {
    const { low, high, leftHand } = INSTRUMENTS[name]!
    const albums = [...MELODIES, ...SONGS].map((_, i) => `${name}-album-${i + 1}`)
    return [...pieces.keys(), ...albums].filter((id) => {
      const sheet = compose(id)!
      meiOf(sheet)
      return sheet.bars.some((bar, i) => {
        const lengths = bar.staves.map(lengthOf)
        const outer = i === 0 || i === sheet.bars.length - 1
        const full = barLength(bar) === fullBar(metreAt(sheet, i)) || (outer && barLength(bar) < fullBar(sheet.metre))
        const notes = bar.staves.flatMap((notes) => notes.flatMap(({ pitches }) => pitches.map(midiOf)))
        const inRange = notes.every((note) => note >= (leftHand ? 36 : low) && note <= high)
        return !full || new Set(lengths).size > 1 || !inRange
      })
    })
  })
  expect(faults).toEqual([])
})

describe('what a title promises is on the page', () => {
  const notes = (id: string) => compose(id)!.bars.flatMap(({ staves }) => staves[0]!)
  it.each([
    ['G大调三度双音音阶', 'Violin-sy-9-1-3', '67+71 69+72 71+74 72+76'],
    ['A大调属七和弦', 'Trombone-syx-8-1-3', '40 44 47 50 52'],
    ['♯f小调减七和弦', 'Trombone-syx-8-1-8', '41 44 47 50 53'],
    ['E♭ (a chromatic scale from there)', 'Flute-yh-1-1-40', '63 64 65 66 67'],
    ['C大调音阶2 (in thirds)', 'Trumpet-sy-1-1-2', '60 64 62 65 64 67'],
    ['C大调七和弦模进', 'Saxophone-sy-7-1-1', '60 64 67 71 62 65 69 72'],
    ['五声音型全音模进1', 'Saxophone-sy-9-1-1', '60 62 64 67 62 64 66 69'],
    ['II–V–I进行', 'Saxophone-sy-10-1-3', '62 65 67 71 72 67 64 60 64 67'],
    ['练习曲1 变奏1', 'Horn-syx-2-2-2', '64 64 64 64 65 65'],
  ])('%s', (_title, id, start) => {
    const played = notes(id).map(({ pitches }) => pitches.map(midiOf).join('+'))
    expect(played.slice(0, start.split(' ').length).join(' ')).toBe(start)
  })

  it.each([
    ['a first study with one high bar', 'Bassoon-sy-1-2-1', ['bass']],
    ['a high scale', 'Cello-sy-11-1-5', ['bass', 'bass', 'treble', 'treble', 'treble']],
    ['a scale with one very high bar', 'Cello-sy-9-1-1', ['bass', 'bass', 'treble']],
    ['a scale with one high bar', 'Bassoon-sy-7-1-2', ['bass']],
  ])('%s is written in the clefs that its players read', (_title, id, clefs) => {
    const { bars, clefs: given } = compose(id)!
    const written = bars.map(({ clef }) => clef ?? given[0])
    expect(written).toEqual(bars.map((_, bar) => clefs[bar] ?? clefs[0]))
  })

  it('no scale climbs beyond four ledger lines', () => {
    const top = { treble: 38, alto: 32, tenor: 30, bass: 26, bass8: 19, percussion: 38 }
    const scales = Object.values(catalogues).flatMap(({ pieces }) =>
      [...pieces].flatMap(([id, { kind }]) => (kind === 'study' || kind === 'work' ? [] : [id])),
    )
    const linesOver = (id: string) => {
      const { bars, clefs } = compose(id)!
      const letters = bars.flatMap(({ staves, clef = clefs[0]! }) =>
        staves[0]!.flatMap(({ pitches }) => pitches.map(({ letter }) => letter - top[clef])),
      )
      return Math.floor(Math.max(...letters) / 2)
    }
    expect(scales.filter((id) => linesOver(id) > 4)).toEqual([])
  })

  it.each(Object.entries(builtInHandPosition))('%s: whatever is written has its fingering', (name, { midiPara }) => {
    const { low, high } = INSTRUMENTS[name]!
    const range = Array.from({ length: high - low + 1 }, (_, i) => low + i)
    const without = range.filter((note) => !midiPara.some(({ midiValue }) => midiValue === note))
    // no slide is long enough for this one
    expect(without).toEqual(name === 'Trombone' ? [35] : [])
  })

  it('rests, ties over the bar line and an upbeat', () => {
    const barsOf = (id: string) => meiOf(compose(id)!).match(/<measure.*<\/measure>/g)!
    const echo = barsOf('Violin-album-10')
    expect(echo[0]).toMatch(/<layer n="1"><rest [^>]*dur="4"/)
    expect(echo[8]).toMatch(/<layer n="1"><mRest [^>]*><\/layer>/)
    const [upbeat, ...others] = barsOf('Violin-album-12')
    expect(upbeat).toMatch(/n="0" metcon="false"/)
    expect(others[2]).toMatch(/tie="i" dur="4"\/><\/layer>/)
    expect(others[3]).toMatch(/<layer n="1"><note [^>]*tie="t" dur="2"/)
  })

  it('a sign of the bar before is taken back in print', () => {
    // a melodic minor scale comes down with a plain C and B flat
    const [, top = '', next = ''] = meiOf(compose('Clarinet-syx-3-1-5')!)
      .match(/<measure.*<\/measure>/g)!
      .slice(2)
    expect(top).toMatch(/pname="c" oct="6" accid="n"/)
    expect(next).toMatch(/pname="b" oct="5" accid="f"/)
  })
})

describe('score store', () => {
  it('makes the same score again, also for an id that no catalogue holds', async () => {
    const first = await get('cloudMusicXML/Horn-album-17.d')
    rmSync(join(dataDir, 'scores'), { recursive: true, force: true })
    expect((await get('cloudMusicXML/Horn-album-17.d')).body === first.body).toBe(true)
  })

  it.each(['Banjo-sy-1-1-1.d', 'constructor-1.d', 'Banjo-sy-1-1-1.png', '..%2F..%2Fx.d'])('has no %s', async (name) => {
    expect((await get(`cloudMusicXML/${name}`)).statusCode).toBe(404)
  })

  it('sends the page as a picture 1600 wide', async () => {
    const { rawPayload } = await get('cloudMusicXML/Violin-sy-1-1-1.png')
    expect(await sharp(rawPayload).metadata()).toMatchObject({ format: 'png', width: 1600, hasAlpha: false })
  })

  it('serves catalogues, the version record and fingering charts', async () => {
    expect((await get('musicJSON/musicTotal.json?ver=1')).json()).toEqual(musicTotal)
    const version = (await get('musicJSON/version.json')).json()
    expect(version).toMatchObject({ resourceList: { packageVer: '147' }, welcomeHint: { version: 1 } })
    expect((await get('musicJSON/Banjo.json')).statusCode).toBe(404)
    const files = unzipSync((await get('musicHP/HornHP.zip')).rawPayload)
    expect(JSON.parse(Buffer.from(files['HornHP/HornHP.json']!).toString())).toHaveProperty('midiPara')
  })
})

describe('rare cases', () => {
  it('rest: eight whole notes of silence', async () => {
    const { noteInfo, measureInfo } = (await load('Violin-test-rest')).score
    const rest = noteInfo.find(({ realValue }) => realValue === 8)!
    const bar = measureInfo[rest.currentMeasureIndex]!
    expect(rest.halfTone).toBe(0)
    expect(rest.x + rest.width / 2).toBeCloseTo(bar.x + bar.width / 2)
  })

  it('cadenza: a bar of that type', async () => {
    const { measureInfo } = (await load('Violin-test-cadenza')).score
    expect(measureInfo.map(({ type }) => type)).toEqual(['', 'cadenza', '', '', ''])
  })

  it('tempo: another metre and tempo from one bar on', async () => {
    const { measureInfo, noteInfo } = (await load('Violin-test-tempo')).score
    expect(measureInfo.map(({ beats }) => beats)).toEqual([4, 4, 3, 3, 3])
    expect(noteInfo.filter(({ custom }) => custom?.changeBpm).map((note) => note.currentMeasureIndex)).toEqual([2])
  })

  it('voices: each note belongs to melody or accompaniment', async () => {
    const { noteInfo, scorePara } = (await load('Violin-test-voices')).score
    expect(scorePara).toEqual({ distinguish_between_melody_and_accompaniment: true })
    expect(noteInfo.every(({ voice, custom }) => (voice === 1 ? custom?.c1 : custom?.c2) === 1)).toBe(true)
  })

  it('picture: a file name and staff lines 10 units apart', async () => {
    const { svg, score } = await load('Violin-test-picture')
    expect([svg, score.version]).toEqual(['Violin-test-picture.png', '20201020'])
    expect(score.lineInfo[0]!.height).toBeCloseTo(40)
  })
})

it('makes a score also where the disk has no room to keep it', async () => {
  const folder = join(dataDir, 'scores')
  rmSync(folder, { recursive: true, force: true })
  writeFileSync(folder, '')
  expect((await load('Flute-sy-1-1-1')).score.noteInfo.length).toBeGreaterThan(0)
  expect((await get('cloudMusicXML/Flute-sy-1-1-1.png')).statusCode).toBe(200)
  rmSync(folder)
})
