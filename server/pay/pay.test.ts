import Fastify from 'fastify'
import Database from 'libsql'
import { beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest'
import { pointer as to } from '../../src/data/backend'
import { columnsOf } from '../backend/entries'
import type { Row } from '../backend/store'
import { readSettings } from '../ground/settings'
import { letPretend } from '../people/pretending'
import { beginSession } from '../people/sessions'
import type { Around } from '../rights/around'
import { testStore } from '../testStore'
import { ordersOver } from './orders'
import { payRoutes } from './routes'

const { store } = testStore()
const orders = ordersOver(store)

let selection: string
beforeEach(() => {
  const course = store.create('course', {
    camp: to('musicCamp', 'camp'),
    courseName: '长笛',
    coursePrice: '95',
    musicianTag: '',
    courseWay: 'online',
    courseDuration: 30,
    teacherIdList: [],
    teacherInfoList: [],
    lastOpenDate: '',
    courseDetail: [],
  })
  selection = store.create('selectedCourse', {
    student: to('appUserInfo', 'pupil'),
    studentMember: to('campMember', 'member'),
    lessonBalanceTime: 1,
    course: to('course', course.objectId),
  }).objectId
})

const wanted = (changes = {}) => ({
  appUserId: 'pupil',
  courseRelationId: selection,
  payTarget: 'tolv-course',
  payDetail: { unitCost: 95 * 0.8706, value: 10, type: 'add-course-times', discount: 0.8706 },
  ...changes,
})
const ONE = { payDetail: { unitCost: 95, value: 1 } }
function buy(changes = {}) {
  const { objectId, mchOrderNo } = orders.create(wanted(changes)).info!
  const fee = 'payDetail' in changes ? 9500 : 82700
  const prepayid = orders.prepare({ mchOrderNo, paymemo: '长笛', fee })
  return { objectId, mchOrderNo, prepayid }
}
const after = (id: string) => ({
  status: store.get('musicClassOrder', id)!.status,
  paid: store.get('musicClassOrder', id)!.cash_fee,
  balance: store.get('selectedCourse', selection)!.lessonBalanceTime,
})
const tell = (prepayid: string, ...notices: boolean[]) =>
  notices.forEach((paid) => {
    orders.notice(prepayid, paid)
    orders.settle()
  })

it.each([
  ['told once', [true], 'deal-success', 11],
  ['told twice', [true, true], 'deal-success', 11],
  ['told after a cancel', [false, true], 'deal-success', 11],
  ['canceled after it was paid', [true, false], 'deal-success', 11],
  ['canceled', [false], 'canceled', 1],
] as const)('puts the lessons on the balance once: %s', (_how, notices, status, balance) => {
  const { objectId, prepayid } = buy()
  tell(prepayid, ...notices)
  expect(after(objectId)).toEqual({ status, balance, paid: status === 'canceled' ? 0 : 827 })
})

it.each(['offline-register', 'pay-after-lesson'] as const)('sells no lessons of a course with %s', (payMode) => {
  store.update('course', store.get('selectedCourse', selection)!.course.objectId, { payMode })
  expect(() => orders.create(wanted())).toThrow('not sold')
})

it.each([
  ['on its last day', '2027-03-12', '0000'],
  ['after it', '2027-03-13', '0007'],
])('a course that is paid up to a day is sold %s: %s, %s', (_when, today, code) => {
  const term = { settleType: 'valid-date', endDate: '2027-03-12' } as const
  store.update('course', store.get('selectedCourse', selection)!.course.objectId, term)
  vi.useFakeTimers({ now: new Date(`${today}T10:00`), toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
  expect(orders.create(wanted())).toMatchObject({ code })
})

it('settles at the next start what was paid when the server stopped', () => {
  const { objectId, prepayid } = buy()
  orders.notice(prepayid, true)
  expect(orders.toPay(prepayid)).toBeUndefined()
  expect(orders.create(wanted())).toEqual({ code: '0004' })
  ordersOver(store).settle()
  ordersOver(store).settle()
  expect(after(objectId)).toMatchObject({ status: 'deal-success', balance: 11 })
})

it('says when the disk is full, so that paid lessons are written later', () => {
  const { objectId, prepayid } = buy()
  orders.notice(prepayid, true)
  vi.spyOn(store, 'update').mockImplementationOnce(() => {
    throw new Database.SqliteError('database or disk is full', 'SQLITE_FULL')
  })
  expect(() => orders.settle()).toThrow('full')
  orders.settle()
  expect(after(objectId)).toMatchObject({ status: 'deal-success', balance: 11 })
})

it('settles what others have paid, whatever somebody has written into their own balance', () => {
  const told = vi.spyOn(console, 'error').mockReturnValue()
  const [spoilt, { objectId, prepayid }] = [buy(), buyElsewhere()]
  function buyElsewhere() {
    const row = columnsOf(store.get('selectedCourse', selection)!)
    store.update('selectedCourse', selection, { lessonBalanceTime: 'x' as never })
    selection = store.create('selectedCourse', row).objectId
    return buy()
  }
  for (const id of [spoilt.prepayid, prepayid]) orders.notice(id, true)
  orders.settle()
  expect(after(objectId)).toMatchObject({ status: 'deal-success', balance: 11 })
  expect(told).toHaveBeenCalledOnce()
  told.mockRestore()
  store.remove('_Payment', spoilt.prepayid)
})

it('adds nothing to an order that the staff have closed by hand, with its lessons', () => {
  const { objectId, prepayid } = buy()
  store.update('musicClassOrder', objectId, { status: 'deal-success', cash_fee: 827 })
  store.update('selectedCourse', selection, { lessonBalanceTime: { __op: 'Increment', amount: 10 } })
  tell(prepayid, true, true)
  expect(after(objectId)).toEqual({ status: 'deal-success', balance: 11, paid: 827 })
})

it('leaves money for a course that was dropped meanwhile to the staff', () => {
  const { objectId, prepayid } = buy()
  store.update('selectedCourse', selection, { status: 'delete' })
  tell(prepayid, true)
  expect(after(objectId)).toEqual({ status: 'require-affirm', balance: 1, paid: 827 })
})

it('asks for one payment per order, and for none once it is settled', () => {
  const { mchOrderNo, prepayid } = buy()
  const again = () => orders.prepare({ mchOrderNo, paymemo: '', fee: 82700 })
  expect(again()).toBe(prepayid)
  tell(prepayid, true)
  expect(again).toThrow('no order')
})

it.each([
  ['another’s selection', { appUserId: 'somebody' }],
  ['something else', { payTarget: 'album' }],
])('refuses %s', (_what, changes) => {
  expect(() => orders.create(wanted(changes))).toThrow()
})

it.each([
  ['a price of one’s own', { unitCost: 0.01, value: 10 }],
  ['a number of lessons that nobody offers', { unitCost: 95, value: 1000 }],
])('sells nothing for %s, which may have been the course’s a moment ago', (_what, payDetail) => {
  const before = store.all('musicClassOrder')
  expect(orders.create(wanted({ payDetail }))).toEqual({ code: '0006' })
  expect(store.all('musicClassOrder')).toEqual(before)
})

it('refuses another sum than the order’s', () => {
  const { mchOrderNo } = orders.create(wanted()).info!
  expect(() => orders.prepare({ mchOrderNo, paymemo: '', fee: 1 })).toThrow('price')
})

it('asks a family for the same lessons once, on whichever phones they buy', () => {
  const [father, mother] = [buy({ deviceId: 'father' }), buy({ deviceId: 'mother' })]
  expect(mother).toEqual(father)
  tell(father.prepayid, true)
  expect(orders.toPay(mother.prepayid)).toBeUndefined()
  expect(after(father.objectId)).toEqual({ status: 'deal-success', balance: 11, paid: 827 })
})

it('makes a new order of one that nobody has paid for an hour: the messenger takes no money for it any more', () => {
  const old = buy()
  vi.useFakeTimers({ now: Date.now() + 61 * 60_000, toFake: ['Date'] })
  expect(buy().mchOrderNo).not.toBe(old.mchOrderNo)
  vi.useRealTimers()
  expect(after(old.objectId).status).toBe('canceled')
})

it.each([
  ['waits for its money', 'is refused', (_: string) => {}, '0004'],
  ['is paid, but not settled yet', 'is refused', (prepayid: string) => orders.notice(prepayid, true), '0004'],
  ['was canceled', 'gets them', (prepayid: string) => orders.notice(prepayid, false), '0000'],
  ['is settled', 'hears of it first', (prepayid: string) => tell(prepayid, true), '0003'],
])('while an order %s, another phone that wants other lessons %s', (_how, _what, happens, code) => {
  happens(buy({ deviceId: 'father' }).prepayid)
  expect(orders.create(wanted({ deviceId: 'mother', lessonBalanceTime: 1, ...ONE }))).toMatchObject({ code })
})

it.each([
  ['the phone that made it wants other lessons', 'father', 0],
  ['nobody has paid it for some minutes', 'mother', 4 * 60_000],
])('gives an order up when %s, and loses no money that comes for it late', (_when, deviceId, wait) => {
  const first = buy({ deviceId: 'father' })
  vi.useFakeTimers({ now: Date.now() + wait, toFake: ['Date'] })
  const second = buy({ deviceId, ...ONE })
  vi.useRealTimers()
  expect([orders.toPay(first.prepayid), orders.toPay(second.prepayid)]).toEqual([undefined, expect.anything()])
  expect(() => orders.prepare({ mchOrderNo: first.mchOrderNo, paymemo: '', fee: 82700 })).toThrow('no order')
  tell(second.prepayid, true)
  tell(first.prepayid, true)
  expect(after(first.objectId)).toEqual({ status: 'deal-success', balance: 12, paid: 827 })
})

describe('the server', () => {
  async function start() {
    const server = Fastify()
    const settings = readSettings({})
    letPretend(server, settings)
    await server.register(payRoutes, { store, settings } as Around)
    return server
  }

  it('settles at its start what was paid when it stopped', async () => {
    const { objectId, prepayid } = buy()
    orders.notice(prepayid, true)
    await (await start()).close()
    expect(after(objectId)).toMatchObject({ status: 'deal-success', balance: 11 })
  })

  it('takes an order from the buyer alone', async () => {
    const server = await start()
    const order = async (objectId: string) => {
      store.create('_User', { username: objectId, mobilePhoneNumber: objectId } as Row<'_User'>, { objectId })
      const headers = { 'x-bmob-session-token': beginSession(store, { user: objectId }) }
      const url = '/wxPayCB/tolvPracticePay/createOrder'
      return (await server.inject({ method: 'POST', url, payload: wanted(), headers })).json().code
    }
    expect([await order('stranger'), await order('pupil')]).toEqual(['0001', '0000'])
    await server.close()
  })
})
