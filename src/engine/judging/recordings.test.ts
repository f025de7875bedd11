import { beforeEach, expect, it, vi } from 'vitest'
import { files } from '@/phone'
import type { PlacedTake } from './placedTake'
import { judgeInWorker } from './recordings'

class SlowWorker extends EventTarget {
  static newest: SlowWorker
  isOver = false
  constructor() {
    super()
    SlowWorker.newest = this
  }
  postMessage = () => void this.dispatchEvent(new MessageEvent('message', { data: { part: 0.4 } }))
  terminate = () => void (this.isOver = true)
}

beforeEach(async () => {
  vi.stubGlobal('Worker', SlowWorker)
  const decodeAudioData = async () => ({ getChannelData: () => new Float32Array(1) })
  vi.stubGlobal(
    'OfflineAudioContext',
    vi.fn(function () {
      return { decodeAudioData }
    }),
  )
  vi.spyOn(files, 'readBytes').mockResolvedValue(new ArrayBuffer(1))
})

it('says how far it has listened, and can be given up', async () => {
  const giveUp = new AbortController()
  const parts: number[] = []
  const judged = judgeInWorker({} as PlacedTake, 'take.mp3', {
    signal: giveUp.signal,
    onProgress: (part) => {
      parts.push(part)
      giveUp.abort()
    },
  })
  await expect(judged).rejects.toThrow(expect.objectContaining({ name: 'AbortError' }))
  expect([parts, SlowWorker.newest.isOver]).toEqual([[0.4], true])
})
