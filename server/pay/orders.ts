import { randomBytes } from 'node:crypto'
import { pointer, type Order } from '../../src/data/backend'
import { hasEnded, isOnlinePayCourse } from '../../src/data/camps'
import { formatDate, toDate } from '../../src/data/dates'
import { HOUR, MINUTE } from '../../src/data/durations'
import { packagesOf, priceOf } from '../../src/data/lessonPackages'
import type { Row, Store } from '../backend/store'
import { isFields } from '../backend/values'
import { isOfDisk } from '../ground/later'

const isOpen = ({ status }: Row<'musicClassOrder'>) => status === 'require-pay' || status === 'canceled'

/** For so long an order that nobody pays keeps other phones from paying for something else. */
const HELD_FOR = 3 * MINUTE
/** After that the same lessons are a new order. */
const PAYABLE_FOR = HOUR
const isWithin = (ms: number, time: string) => Date.now() - toDate(time).getTime() < ms
const isHeld = ({ status, deviceId, updatedAt }: Row<'musicClassOrder'>, by: string) =>
  status === 'require-pay' && deviceId !== by && isWithin(HELD_FOR, updatedAt)

/** The course of a selection, if its lessons are sold. */
function soldFor(store: Store, { status, course }: Row<'selectedCourse'>) {
  const found = status === 'delete' ? undefined : store.get('course', course.objectId)
  return found && isOnlinePayCourse(found) ? found : undefined
}

const paymentOf = (store: Store, order: string) => store.find('_Payment', { where: { order }, limit: 1 })[0]
const lastOf = (store: Store, courseRelation: Order['courseRelation']) =>
  store.all('musicClassOrder', { courseRelation }).at(-1)
/** Of the orders of a selection only the last one can be paid. */
const isPayable = (store: Store, order: Row<'musicClassOrder'>) =>
  isOpen(order) &&
  lastOf(store, order.courseRelation)?.objectId === order.objectId &&
  !paymentOf(store, order.objectId)?.paid

type Reply =
  | { code: '0000'; info: { objectId: string; mchOrderNo: string } }
  | { code: '0003' | '0004' | '0006' | '0007'; info?: undefined }

/** Orders, from the tap on "buy" to the lessons on the balance. Whatever is told twice or late counts once. */
export const ordersOver = (store: Store) => ({
  /**
   * A family may buy on several phones at once: the same lessons are one order for all of them. "0004": another phone is
   * paying for other ones. "0003": there are more lessons by now than the buyer was shown. "0006": the course no longer
   * offers them at this price. "0007": it has ended, and no lesson could be taken any more.
   */
  create: (body: unknown): Reply =>
    store.together(() => {
      const given = isFields(body) ? body : {}
      const { appUserId, courseRelationId, payTarget, payDetail, deviceId, lessonBalanceTime } = given
      const selection = store.get('selectedCourse', String(courseRelationId))
      const buyer = selection?.student.objectId
      if (payTarget !== 'tolv-course' || !selection || !buyer || buyer !== appUserId)
        throw new Error('not a selection of the buyer')
      const course = soldFor(store, selection)
      if (!course) throw new Error('the course is not sold')
      if (hasEnded(course)) return { code: '0007' }
      const { unitCost, value } = (isFields(payDetail) ? payDetail : {}) as Partial<Order['payDetail']>
      const offer = packagesOf(course).find(
        ({ count, unitCost: cost }) => count === value && Math.abs(cost - Number(unitCost)) < 1e-6,
      )
      if (!offer) return { code: '0006' }

      const courseRelation = pointer('selectedCourse', String(courseRelationId))
      const payer = { status: 'require-pay', deviceId: String(deviceId ?? '') } as const
      const last = lastOf(store, courseRelation)
      const waiting = last && isOpen(last) ? last : undefined
      const isSame = waiting?.payDetail.value === offer.count && waiting.payDetail.unitCost === offer.unitCost
      if (waiting && (paymentOf(store, waiting.objectId)?.paid || (!isSame && isHeld(waiting, payer.deviceId))))
        return { code: '0004' }
      if (selection.lessonBalanceTime > Number(lessonBalanceTime ?? Infinity)) return { code: '0003' }
      if (waiting && isSame && isWithin(PAYABLE_FOR, waiting.createdAt)) {
        store.update('musicClassOrder', waiting.objectId, payer)
        return { code: '0000', info: { objectId: waiting.objectId, mchOrderNo: waiting.mchOrderNo } }
      }
      if (waiting) store.update('musicClassOrder', waiting.objectId, { status: 'canceled' })
      const mchOrderNo = `${Date.now()}${randomBytes(4).toString('hex')}`
      const { objectId } = store.create('musicClassOrder', {
        appUserInfo: pointer('appUserInfo', buyer),
        courseRelation,
        payTarget: 'tolv-course',
        mchOrderNo,
        ...payer,
        cash_fee: 0,
        payDetail: { unitCost: offer.unitCost, value: offer.count, type: 'add-course-times', discount: offer.discount },
      })
      return { code: '0000', info: { objectId, mchOrderNo } }
    }),

  /** What the messenger needs to pay an order: always the same `prepayid`, none once the order is settled. */
  prepare: (body: unknown) =>
    store.together(() => {
      const { mchOrderNo, paymemo, fee } = isFields(body) ? body : {}
      const [order] = store.find('musicClassOrder', { where: { mchOrderNo: String(mchOrderNo) }, limit: 1 })
      if (!order || !isPayable(store, order)) throw new Error('no order to be paid')
      const { unitCost, value, discount } = order.payDetail
      if (fee !== 100 * priceOf({ unitCost, count: value, discount })) throw new Error('not the price of the order')
      const made = () => store.create('_Payment', { order: order.objectId, paymemo: String(paymemo ?? ''), fee })
      return (paymentOf(store, order.objectId) ?? made()).objectId
    }),

  /** The messenger asks before it shows a payment, and again before it takes the money. */
  toPay(prepayid: string) {
    const payment = store.get('_Payment', prepayid)
    const order = payment && store.get('musicClassOrder', payment.order)
    return order && isPayable(store, order) ? { paymemo: payment.paymemo, fee: payment.fee } : undefined
  },

  /** The messenger's word is kept before anything follows from it. Money counts for an order that was given up, too. */
  notice(prepayid: string, paid: boolean) {
    store.together(() => {
      const payment = store.get('_Payment', prepayid)
      if (!payment) throw new Error('no such payment')
      if (paid) return store.update('_Payment', prepayid, { paid })
      const order = store.get('musicClassOrder', payment.order)
      if (order?.status === 'require-pay' && !payment.paid)
        store.update('musicClassOrder', payment.order, { status: 'canceled' })
    })
  },

  /**
   * Puts paid lessons on the balance, once: those of a payment, or all that wait for it. Money for a selection that is gone
   * waits for the staff.
   */
  settle(prepayid?: string) {
    const which = prepayid ? { objectId: prepayid } : {}
    for (const payment of store.all('_Payment', { ...which, paid: true, settled: { $ne: true } }))
      try {
        store.together(() => settleOne(store, payment))
      } catch (error) {
        if (isOfDisk(error)) throw error
        // whoever has spoilt their own row keeps nobody else waiting for lessons
        console.error(error)
      }
  },
})

function settleOne(store: Store, { objectId, order: orderId, fee }: Row<'_Payment'>) {
  const order = store.get('musicClassOrder', orderId)
  if (order && isOpen(order)) {
    const { objectId: selectionId } = order.courseRelation
    const selection = store.get('selectedCourse', selectionId)
    const isLive = !!selection && selection.status !== 'delete'
    if (isLive)
      store.update('selectedCourse', selectionId, {
        lessonBalanceTime: { __op: 'Increment', amount: order.payDetail.value },
        lastAddTimesDate: formatDate(new Date()),
      })
    store.update('musicClassOrder', orderId, {
      status: isLive ? 'deal-success' : 'require-affirm',
      cash_fee: fee / 100,
    })
  }
  store.update('_Payment', objectId, { settled: true })
}
