import { pause } from '@/data/pause'
import type { InstrumentPlayer, SoundRequest } from '../sounds/contract'
import type { Dots, ScoreOverlay } from './overlay'

/** An instrument for tests: its clock follows the (fake) wall clock, and it remembers what sounded. */
export class FakeInstrument implements InstrumentPlayer {
  sounds: { at: number; late: boolean; request: SoundRequest }[] = []
  /** What the clock probe answers. */
  code: '0000' | '0001' = '0000'
  private born = Date.now()

  instrument = async () => {}
  play = async () => {}
  loadAudio = async () => {}
  getCurrentTime = () => Date.now() / 1000
  getRealAcTime = () => (Date.now() - this.born) / 1000
  getOutputDelay = () => 0
  getRealAcTimeAndStartAC = async () => this.getRealAcTime()
  getMinAcTimeOffset = async () => {
    await pause(500)
    return { code: this.code, info: '' }
  }

  schedule(_delay: number, requests: SoundRequest[], at: number) {
    const late = at < this.getRealAcTime()
    this.sounds.push(...requests.map((request) => ({ at, late, request })))
  }
  stop() {
    this.sounds = this.sounds.filter(({ at }) => at <= this.getRealAcTime())
  }

  get clicks() {
    return this.sounds.filter(({ request }) => typeof request.note === 'string')
  }
  get notes() {
    return this.sounds.filter(({ request }) => typeof request.note === 'number')
  }
}

/** An overlay for tests that remembers where its marks are. */
export class FakeOverlay implements ScoreOverlay {
  cursor?: number
  dots: string[] = []
  range: { start?: number; end?: number; shadow?: [number, number] } = {}
  coverClickCb?: (step: number) => void

  initParentCanvas = () => {}
  scrollScore = () => {}
  drawStepIdxCursor = (step: number) => void (this.cursor = step)
  drawStartMeasureMarkByStepIdx = (step: number) => void (this.range.start = step)
  drawEndMeasureMarkByStepIdx = (step: number) => void (this.range.end = step)
  drawSectionShadowByStepIdx = (...steps: [number, number]) => void (this.range.shadow = steps)
  clearSectionShadow = () => void (this.range.shadow = undefined)
  hideMark = (mark: 'startMeasure' | 'endMeasure') =>
    void (this.range[mark === 'startMeasure' ? 'start' : 'end'] = undefined)
  drawCountDown = (step: number, { total, now, restCount }: Dots) =>
    void this.dots.push(`${step}: ${now}/${total} (${restCount})`)
}
