import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { afterAll, beforeAll, beforeEach, expect, it } from 'vitest'
import { openStore, type Store } from '../backend/store'
import { pointer as to } from '../seed/ids'
import { ordersOver } from './orders'

const dataDir = mkdtempSync(join(tmpdir(), 'pay-'))
let store: Store
let orders: ReturnType<typeof ordersOver>
beforeAll(() => {
  store = openStore({ dataDir })
  orders = ordersOver(store)
})
afterAll(() => {
  store.close()
  rmSync(dataDir, { recursive: true })
})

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
function buy() {
  const { objectId, mchOrderNo } = orders.create(wanted())
  const prepayid = orders.prepare({ mchOrderNo, paymemo: '长笛10次', fee: 82700 })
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

it('settles at the next start what was paid when the server stopped', () => {
  const { objectId, prepayid } = buy()
  orders.notice(prepayid, true)
  expect(orders.toPay(prepayid)).toBeUndefined()
  ordersOver(store).settle()
  ordersOver(store).settle()
  expect(after(objectId)).toMatchObject({ status: 'deal-success', balance: 11 })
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
  ['a price of one’s own', { payDetail: { unitCost: 0.01, value: 10 } }],
  ['a number of lessons that nobody offers', { payDetail: { unitCost: 95, value: 1000 } }],
  ['something else', { payTarget: 'album' }],
])('refuses %s', (_what, changes) => {
  expect(() => orders.create(wanted(changes))).toThrow()
})

it('refuses another sum than the order’s', () => {
  const { mchOrderNo } = orders.create(wanted())
  expect(() => orders.prepare({ mchOrderNo, paymemo: '', fee: 1 })).toThrow('price')
})
