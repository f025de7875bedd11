import { expect, it, vi } from 'vitest'
import { ownMedia } from './ownMedia'

const { opened } = vi.hoisted(() => {
  const opened: { isOn: boolean }[] = []
  const getUserMedia = async () => {
    const track = { isOn: true, stop: () => void (track.isOn = false) }
    opened.push(track)
    return { getTracks: () => [track] }
  }
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia } })
  return { opened }
})

it('a camera that was tapped twice can be turned off', async () => {
  const own = ownMedia(() => {})
  await Promise.all([own.toggle('video'), own.toggle('video')])
  await own.toggle('video')
  expect(opened.map(({ isOn }) => isOn)).toEqual([false, false])
})
