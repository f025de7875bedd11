import { expect, it } from 'vitest'
import { linkScore } from '../score/link'
import { CROTCHETS, sampleScore, type SampleNote } from '../score/sample'
import { countInTo } from './counting'
import { beatsOf } from './metronome'
import { planPassage } from './plan'

const three = { beats: 3, beatType: 1 / 4 }
const CROTCHET: SampleNote[] = [[60, 1 / 4]]
const BAR_OF_3 = CROTCHETS.slice(0, 3)
const GRACE: SampleNote = [59, 1 / 16, { type: 'grace' }]
const FOUR = { bars: [CROTCHETS, CROTCHETS, CROTCHETS] }

it.each([
  ['4/4', FOUR, 0, '-724! -468 -212 44 300! 556 812 1068 1324! 1580 1836 2092 2348! 2604 2860 3116'],
  ['from the middle of a bar', FOUR, 10, '1836! 2092 2348 2604 2860! 3116'],
  [
    '3/4, two bars to count in',
    { bars: [BAR_OF_3], beatsPerMeasure: 3 },
    0,
    '-1236! -980 -724 -468! -212 44 300! 556 812',
  ],
  ['a pickup', { bars: [CROTCHET, CROTCHETS] }, 0, '-724! -468 -212 44 300! 556! 812 1068 1324'],
  [
    'another metre later',
    { bars: [CROTCHETS, BAR_OF_3], changes: { 1: three } },
    4,
    '-212! 44 300 556! 812 1068 1324! 1580 1836',
  ],
  ['a grace note before the beat', { bars: [[GRACE, ...CROTCHETS]] }, 1, '-660! -404 -148 108 364! 620 876 1132'],
  [
    'a bar marked to silence the one before',
    { ...FOUR, changes: { 2: { custom: { noMetro: true } } } },
    0,
    '-724! -468 -212 44 300! 556 812 1068 1324! 2604 2860 3116',
  ],
])('clicks: %s', (_case, sample, from, clicks) => {
  const { playMeasureInfo, stepQueue } = linkScore(sampleScore(sample))
  const { steps } = stepQueue
  const countIn = countInTo(steps[from]!)
  const { due } = planPassage(steps, beatsOf(playMeasureInfo, steps), { from, to: steps.length - 1, countIn })
  const heard = due.flatMap((event) => ('step' in event ? [] : `${event.tick}${event.strong ? '!' : ''}`))
  expect(heard.join(' ')).toBe(clicks)
})
