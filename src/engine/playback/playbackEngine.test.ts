import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { linkScore } from '../score/link'
import { CROTCHETS, sampleScore, type SampleNote } from '../score/sample'
import { PlaybackEngine } from './playbackEngine'
import { FakeInstrument } from './fakes'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

let instrument: FakeInstrument
function load(sample: Parameters<typeof sampleScore>[0], bpm = 120): PlaybackEngine {
  const engine = new PlaybackEngine(() => (instrument = new FakeInstrument()))
  void engine.loadInstrument('Horn')
  engine.loadScore(linkScore(sampleScore(sample)))
  engine.setBpm(bpm)
  engine.control.metronome = true
  return engine
}
/** The clocks go on, the page's timers don't. */
const block = (ms: number) => vi.setSystemTime(Date.now() + ms)
const FOUR = { bars: [CROTCHETS, CROTCHETS, CROTCHETS, CROTCHETS] }

it('keeps clicks and notes in time while the page is busy', () => {
  load(FOUR).play()
  for (let i = 0; i < 12; i++) {
    vi.advanceTimersByTime(370)
    block(300)
  }
  const times = (sounds: { at: number }[]) => sounds.map(({ at }) => at - instrument.sounds[0]!.at)
  const expected = Array.from({ length: 16 }, (_, beat) => beat / 2)
  for (const sounds of [instrument.clicks, instrument.notes]) {
    expect(sounds.some(({ late }) => late)).toBe(false)
    times(sounds).forEach((time, i) => expect(Math.abs(time - expected[i]!)).toBeLessThan(0.001))
    expect(sounds).toHaveLength(16)
  }
})

it('leaves out what it missed while the page stood still for long', () => {
  load(FOUR).play()
  block(4000)
  vi.advanceTimersByTime(4000)
  expect(instrument.notes.map(({ at }) => at)).toEqual([0, 0.5, 4, 4.5, 5, 5.5, 6, 6.5, 7, 7.5].map((at) => at + 0.05))
})

it('hands over nothing beyond the last step, and ends the last note there', () => {
  const tie = { type: 'tie' } as const
  const [c, d, e] = CROTCHETS as [SampleNote, SampleNote, SampleNote]
  load({ bars: [[c, d, e, [65, 1 / 4, tie]], [[65, 1, tie]]] }).play(3)
  vi.advanceTimersByTime(5000)
  expect(instrument.notes).toHaveLength(4)
  expect(instrument.clicks).toHaveLength(4)
  expect(instrument.notes[3]!.request).toMatchObject({ note: 65, duration: expect.closeTo(0.5) })
})

it.each([
  ['pause', (engine: PlaybackEngine) => engine.pause(), 3],
  ['stop', (engine: PlaybackEngine) => engine.stop(), 0],
  ['a jump', (engine: PlaybackEngine) => engine.jumpToStep(9), 9],
])('is silent after %s, and stands at a step', (_case, end, step) => {
  const engine = load(FOUR)
  engine.play()
  vi.advanceTimersByTime(1100)
  end(engine)
  vi.advanceTimersByTime(3000)
  expect(instrument.notes).toHaveLength(3)
  expect(instrument.clicks).toHaveLength(3)
  expect([engine.currentIterationStep, engine.getCurrentStepProgress()]).toEqual([step, step])
})

describe('tempo', () => {
  const faster: SampleNote[] = [[60, 1 / 4, { custom: { changeBpm: 2 } }], ...CROTCHETS.slice(1)]
  const beats = () => instrument.notes.map(({ at }, i, all) => at - (all[i - 1]?.at ?? at))

  it('changes inside a score, and is the same in a repeat', () => {
    const order = [0, 1, 0, 1].map((no) => ({ no }))
    load({ bars: [CROTCHETS, faster], playQueue: order }, 60).play()
    vi.advanceTimersByTime(14_000)
    const [slow, quick] = [1, 0.5].map((length) => Array<number>(4).fill(length))
    const expected = [...slow!, ...quick!, ...slow!, ...quick!]
    beats().forEach((length, i) => expect(length).toBeCloseTo(i && expected[i - 1]!))
    expect(instrument.notes.at(-1)!.request).toMatchObject({ duration: expect.closeTo(0.5) })
  })

  it('changes on the last step', () => {
    const last: SampleNote = [67, 1 / 4, { custom: { changeBpm: 0.5 } }]
    load({ bars: [[...CROTCHETS.slice(1), last]] }, 60).play()
    vi.advanceTimersByTime(5000)
    expect(instrument.notes.at(-1)!.request).toMatchObject({ note: 67, duration: expect.closeTo(2) })
  })

  it('counts in as fast as the music will be', () => {
    const engine = load({ bars: [CROTCHETS, faster] }, 60)
    engine.jumpToStep(4)
    engine.play(7, { total: 4, beats: 4, beat: 256 })
    vi.advanceTimersByTime(5000)
    const clicks = instrument.clicks.map(({ at }) => at - instrument.clicks[0]!.at)
    expect(clicks).toEqual([0, 0.5, 1, 1.5, 2, 2.5, 3, 3.5].map((at) => expect.closeTo(at)))
  })

  it('keeps the place when it is set while playing', () => {
    const engine = load(FOUR, 60)
    engine.play()
    vi.advanceTimersByTime(2050)
    engine.setBpm(120)
    expect(engine.getCurrentStepProgress()).toBeCloseTo(2)
    vi.advanceTimersByTime(1000)
    expect(engine.getCurrentStepProgress()).toBeCloseTo(4)
  })
})

it.each([
  ['left', [48]],
  ['right', [72]],
  ['melody', [72]],
  ['accompany', [48]],
  ['all', [72, 48]],
])('plays the chosen notes: %s', (choice, notes) => {
  const engine = load({
    bars: [
      [
        [72, 1, { voice: 1, custom: { c1: 1 } }],
        [48, 1, { voice: 2, custom: { c2: 1 } }],
      ],
    ],
  })
  engine.scheduler!.playVoiceType = choice
  engine.play()
  expect(instrument.notes.map(({ request }) => request.note)).toEqual(notes)
})

it('starts inside a chain of ties with the rest of it', () => {
  const tie = { type: 'tie' } as const
  const engine = load({ bars: [[1, 2, 3, 4].map(() => [60, 1 / 4, tie])] })
  engine.jumpToStep(2)
  engine.play()
  vi.advanceTimersByTime(2000)
  expect(instrument.notes.map(({ request }) => request)).toEqual([
    expect.objectContaining({ note: 60, duration: expect.closeTo(1) }),
  ])
})
