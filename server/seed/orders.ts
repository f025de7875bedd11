/*
 * Fills the store with purchases of lesson packages, invitations and a trial request. An order
 * names only a selection and a number of lessons; the course, price and discount are looked up
 * from there, so selections and courses have to be seeded first. Row ids come from the position in
 * the tables, so inserting an entry in the middle renumbers those after it.
 */
import { pointer, type Order } from '../../src/data/backend'
import { formatDate } from '../../src/data/dates'
import { packagesOf, priceOf } from '../../src/data/lessonPackages'
import type { Store } from '../backend/store'
import { selectionId } from './camps'
import { dayAt } from './days'
import { rowId } from './ids'

/**
 * `days` counts from today, negative for the past. `lessons` has to equal the size of a package
 * that the course offers.
 */
type Bought = [days: number, buyer: string, selection: string, lessons: number, status: Order['status']]

const ORDERS: Bought[] = [
  [-20, 'student001', selectionId('student001', 1), 10, 'deal-success'],
  [-45, 'student001', selectionId('student001', 2), 3, 'deal-success'],
  // paid after she had dropped the course
  [-75, 'student001', selectionId('student001', 1, 'delete'), 1, 'require-affirm'],
  [-6, 'student001', selectionId('student001', 1), 20, 'canceled'],
  [-2, 'student001', selectionId('student001', 2), 10, 'require-pay'],
  [-30, 'student006', selectionId('student006', 1), 10, 'deal-success'],
  [-28, 'student005', selectionId('student005', 1), 10, 'deal-success'],
]

/** Whom 小雨 has invited: one paid afterwards, one before, one is no user yet, one is herself. */
const REFERRALS: [days: number, phone: string][] = [
  [-40, '13800000011'],
  [-15, '13800000010'],
  [-12, '13900000099'],
  [-10, '13800000002'],
]

/** Orders in every state, trial requests and referrals. */
export function seedOrders(store: Store) {
  ORDERS.forEach(([days, buyer, selection, lessons, status], i) => {
    const course = store.get('course', store.get('selectedCourse', selection)!.course.objectId)!
    // Without a package of exactly this size `offer` is undefined, and reading its unit cost below
    // throws.
    const offer = packagesOf(course).find(({ count }) => count === lessons)!
    // An order awaiting confirmation has been paid too, so it carries the price; cancelled and
    // unpaid ones carry 0.
    const isPaid = status === 'deal-success' || status === 'require-affirm'
    const created = dayAt(days, '20:15')
    const order: Order = {
      appUserInfo: pointer('appUserInfo', buyer),
      courseRelation: pointer('selectedCourse', selection),
      payTarget: 'tolv-course',
      mchOrderNo: `${formatDate(created, '')}${rowId('', i + 1)}`,
      status,
      cash_fee: isPaid ? priceOf(offer) : 0,
      payDetail: { unitCost: offer.unitCost, value: lessons, type: 'add-course-times', discount: offer.discount },
    }
    store.create('musicClassOrder', order, { objectId: rowId('order', i + 1), created })
  })

  REFERRALS.forEach(([days, phone], i) =>
    store.create(
      'auditionClass',
      { formUser: pointer('appUserInfo', 'student001'), phone, type: 'orvo-invitation-gift' },
      { objectId: rowId('invited', i + 1), created: dayAt(days) },
    ),
  )
  // Shares the table with the referrals, but names the person as `appUserInfo` rather than
  // `formUser` and has no `type`.
  store.create(
    'auditionClass',
    {
      appUserInfo: pointer('appUserInfo', 'student002'),
      courseName: '初级课程',
      courseDate: formatDate(dayAt(2)),
      musicianTag: '萨克斯',
      musicAge: '0-3个月',
      age: '5-16岁',
    },
    { objectId: 'trial00001' },
  )
}
