import { expect, it } from 'vitest'
import { worked } from '@/data/worked'
import type { DeviceInfo } from '@/phone'
import { phoneError } from '@/phone/error'
import { fakePhone } from '@/phone/fake'
import { isNewer, openStore } from './appUpdate'

it.each([
  ['1.10.0', '1.9.12', true],
  ['2.0', '2.0.0', false],
  ['1.2.94', '1.2.94', false],
])('%s is newer than %s: %s', (latest, installed, expected) => {
  expect(isNewer(latest, installed)).toBe(expected)
})

it.each([
  ['ios', ['itms-apps:', 'http:']],
  ['android', ['market:', 'market:']],
] as const)('looks for a store on %s, where a browser opens web pages alone', async (osName, asked) => {
  const protocols: string[] = []
  fakePhone({
    device: { info: () => ({ osName }) as DeviceInfo },
    links: {
      async open(address) {
        const { protocol } = new URL(address)
        protocols.push(protocol)
        if (protocol !== 'http:') throw phoneError('missing')
      },
    },
  })
  const opened = worked(openStore())
  expect([await opened, protocols]).toEqual([osName === 'ios', asked])
})
