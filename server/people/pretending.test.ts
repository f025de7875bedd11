import Fastify from 'fastify'
import { describe, expect, it } from 'vitest'
import { ownSecret } from '../ground/secret'
import { readSettings } from '../ground/settings'
import { sealsWith } from '../pages/invitations/seals'
import { testServer } from '../testServer'
import { letPretend } from './pretending'
import { beginSession } from './sessions'

const SECRETS = { DEV_PASSWORD: 'a-secret', DEV_SMS_CODE: '918273' }
const elsewhere = { remoteAddress: '192.168.1.20' }
const { dataDir, server, store } = await testServer({ HOST: '0.0.0.0' })

it.each([
  ['somebody at this machine', {}, {}, true],
  ['whoever tells a proxy that they are here', {}, { headers: { 'x-forwarded-for': '127.0.0.1' } }, false],
  ['a site whose name leads here', {}, { headers: { host: 'other.test' } }, false],
  ['the page of another site in a browser here', {}, { headers: { origin: 'https://other.test' } }, false],
  ['the app at another port of this machine', {}, { headers: { origin: 'http://127.0.0.1:9000' } }, true],
  ['anybody, while others reach the server', { HOST: '0.0.0.0' }, {}, false],
  ['anybody, where a setting says so', { HOST: '0.0.0.0', WHO_MAY_PRETEND: 'everybody' }, elsewhere, true],
  ['nobody, where a setting says so', { WHO_MAY_PRETEND: 'nobody', ...SECRETS }, {}, false],
])('asks whether %s may pretend', async (_who, env, from, may) => {
  const server = Fastify({ trustProxy: 'loopback' })
  letPretend(server, readSettings(env))
  server.get('/', async ({ mayPretend }) => mayPretend)
  expect((await server.inject({ url: '/', ...from })).json()).toBe(may)
})

describe('where others reach the server', () => {
  const post = (url: string, payload: object, token = '') =>
    server.inject({ method: 'POST', url, payload, headers: { 'x-bmob-session-token': token } })

  it.each(['https://other.test/', '//other.test/'])('a sign-in leads nobody to %s', async (go) => {
    const asked = await server.inject(`/webLogin/getWechatUserInfo?go=${go}`)
    const begun = await server.inject({ url: '/connect/oauth2/authorize', query: { redirect_uri: go } })
    expect([asked.statusCode, begun.statusCode]).toEqual([400, 400])
  })

  it('nobody chooses who they are', async () => {
    const who = 'open-yu-0002'
    expect((await server.inject('/messenger/people')).statusCode).toBe(403)
    expect((await post('/messenger/signIn', { openId: who })).statusCode).toBe(403)
    expect((await post('/webLogin/signIn', { who, go: '/' })).headers).not.toHaveProperty('set-cookie')
    const asked = await server.inject('/webLogin/getWechatUserInfo?go=/room?a=1')
    expect(asked.body).toContain('这里还没有接通微信')
    expect(asked.body).toMatch(/href="[^"]+\/room\?a=1"/)
  })

  it('who they once chose to be counts for nothing, and an invitation asks for their phone number', async () => {
    const headers = { cookie: `web-login=${beginSession(store, { openId: 'open-yu-0002' })}` }
    expect((await server.inject({ url: '/webLogin/getCookie', headers })).json()).toEqual({})
    const page = '/musicTOLV/teacherRelation'
    const seal = sealsWith(ownSecret(dataDir, 'invitations')).seal(page, { id: 'teacher004' })
    const invitation = await server.inject({ url: `${page}?id=teacher004&seal=${seal}`, headers })
    expect(invitation.body).toContain('手机号')
  })

  it('nobody says that they have paid, and no order is made', async () => {
    const { objectId: prepayid } = store.create('_Payment', { order: 'order00001', paymemo: '', fee: 100 })
    expect((await post('/wxPayCB/notify', { prepayid, paid: true })).statusCode).toBe(403)
    expect(store.get('_Payment', prepayid)).not.toHaveProperty('paid')

    const token = beginSession(store, { user: store.get('appUserInfo', 'student001')!.bmob_owner_id })
    const orders = () => store.find('musicClassOrder', { limit: 500 }).length
    const before = orders()
    const order = { appUserId: 'student001', courseRelationId: 'select0001', payTarget: 'tolv-course' }
    expect((await post('/wxPayCB/tolvPracticePay/createOrder', order, token)).json()).toEqual({ code: '0005' })
    expect(orders()).toBe(before)
  })
})
