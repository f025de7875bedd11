import { expect, it } from 'vitest'
import { cardAddress } from '@/components/relationShipModel/invitations'
import type { BandPerson } from '@/services/bands'
import { invitationOf, partsOf } from './parts'

it.each([
  ['its creator, who has to invite', true, '长笛 6 (4), 小号 0 (0)'],
  ['a member', false, '长笛 6 (5)'],
])('shows the parts of a band to %s', (_, isCreator, shown) => {
  const members = Array.from({ length: 6 }, (_, i) => ({ objectId: `${i}`, partName: '长笛', role: '2', member: {} }))
  const parts = partsOf({ className: '管乐团', partList: ['小号', '长笛'] }, members as BandPerson[], isCreator)
  expect(parts.map(({ partName, count, tiles }) => `${partName} ${count} (${tiles.length})`).join(', ')).toBe(shown)
})

it('carries the whole invitation through the sign-in of the messenger', () => {
  const { shareLink } = invitationOf('band', 'me', '长笛', '1')
  expect(shareLink).toMatch(/\?para=\{"bandId":"band","bandUserId":"me","partName":"长笛","role":"1"\}$/)
  const address = new URL(cardAddress(shareLink))
  expect([...address.searchParams.keys()]).toEqual(['appid', 'redirect_uri', 'response_type', 'scope', 'state'])
  expect(address.searchParams.get('redirect_uri')).toMatch(/\/webLogin\/getWechatUserInfo\?go=/)
  expect(address.searchParams.get('redirect_uri')!.endsWith(`go=${shareLink}`)).toBe(true)
  expect(address.hash).toBe('#wechat_redirect')
})
