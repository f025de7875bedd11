import { expect, it } from 'vitest'
import { readSettings } from './settings'

it('names the setting that is no list, and tells no secret', () => {
  expect(readSettings({ ICE_SERVERS: '[{"urls":"turn:a"}]' }).iceServers).toEqual([{ urls: 'turn:a' }])
  for (const ICE_SERVERS of ['[{"credential":"secret"', '{"credential":"secret"}'])
    expect(() => readSettings({ ICE_SERVERS })).toThrow(/^ICE_SERVERS(?!.*secret)/)
})
