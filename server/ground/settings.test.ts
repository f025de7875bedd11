import { expect, it } from 'vitest'
import { readSettings } from './settings'

it('names the setting that is no list, and tells no secret', () => {
  expect(readSettings({ ICE_SERVERS: '[{"urls":"turn:a"}]' }).iceServers).toEqual([{ urls: 'turn:a' }])
  for (const ICE_SERVERS of ['[{"credential":"secret"', '{"credential":"secret"}'])
    expect(() => readSettings({ ICE_SERVERS })).toThrow(/^ICE_SERVERS(?!.*secret)/)
})

it('starts for real people with secrets alone, and names those that are missing', () => {
  const start = (env: object) => readSettings({ WHO_MAY_PRETEND: 'nobody', ...env }).whoMayPretend
  expect(() => start({})).toThrow(/DEV_PASSWORD and DEV_SMS_CODE/)
  expect(() => start({ DEV_PASSWORD: 'a-secret', DEV_SMS_CODE: '123456' })).toThrow(/in DEV_SMS_CODE(?!.*a-secret)/)
  expect(() => start({ DEV_PASSWORD: '', DEV_SMS_CODE: '918273' })).toThrow(/in DEV_PASSWORD/)
  expect(start({ DEV_PASSWORD: 'a-secret', DEV_SMS_CODE: '918273' })).toBe('nobody')
  // a misspelt word would start without asking for secrets
  for (const word of ['Nobody', 'none', '']) expect(() => start({ WHO_MAY_PRETEND: word })).toThrow(/^WHO_MAY_PRETEND/)
})
