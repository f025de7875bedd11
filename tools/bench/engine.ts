import type { Browser } from '@playwright/test'
import { createEar, hearAll, HOP, SAMPLE_RATE } from '../../src/phone/plugins/soundEngine/ear.ts'
import { clickJitter } from '../sounds/playSounds.ts'
import { freshPhone, ms, say, timed } from './figures.ts'
import { costOfJudging } from './judging.ts'

const MINUTES = 4

/** A soft tone with overtones: as much work as a real instrument. */
const tone = (seconds: number) =>
  Float32Array.from({ length: seconds * SAMPLE_RATE }, (_, i) => {
    const phase = (2 * Math.PI * 233 * i) / SAMPLE_RATE
    return 0.2 * Math.sin(phase) + 0.1 * Math.sin(2 * phase) + 0.05 * Math.sin(3 * phase)
  })

/** Listening, judging, and the time of the clicks. */
export async function benchEngine(chrome: Browser, origin: string) {
  costOfJudging() // the first run compiles
  const { take, frame } = costOfJudging()
  say(`judging a take of ${MINUTES} minutes`, ms(take))
  say('judging one live frame', ms(frame))

  const second = tone(1)
  const hear = createEar()
  const live = await timed(async () => {
    for (let i = 0; i + HOP <= second.length; i += HOP) hear(second.subarray(i, i + HOP))
  })
  say('measuring one live frame', ms(live / Math.floor(second.length / HOP)))
  const recording = tone(MINUTES * 60)
  say(`measuring a recording of ${MINUTES} minutes`, ms(await timed(async () => hearAll(recording))))

  const page = await freshPhone(chrome, origin)
  say('1,000 clicks on a busy page are apart by', ms(await clickJitter(page, 1000)))
  await page.context().close()
}
