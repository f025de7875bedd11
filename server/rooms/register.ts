import { lessonStart } from '../../src/data/lessons'
import type { Row, Store } from '../backend/store'
import { type Caller, chargeHeld } from './costs'
import type { Ledger } from './ledger'
import { enterLesson, followLesson, heldIn, isOf, leaveLesson } from './lessons'
import type { Room } from './room'
import type { Seat } from './seats'

/** Who of a room is in which lesson, and what is written of it: who came when, the record, the charge. */
export function registerOver(store: Store, ledger: Ledger) {
  /** Everybody in the room who belongs to the lesson is in it: a pupil may have two in a row. */
  function join(room: Room, lesson: Row<'appointmentLesson'>) {
    const { objectId } = lesson
    for (const { lessons, who } of room.seen) {
      const { user } = who
      if (lessons.has(objectId) || !isOf(lesson, user)) continue
      const since = Date.now()
      lessons.set(objectId, lessonStart(lesson).getTime())
      ledger.add(() => enterLesson(store, objectId, user, since))
    }
  }

  function leave({ who }: Seat, lessonId: string) {
    const now = Date.now()
    ledger.add(() => leaveLesson(store, lessonId, who.user, now))
  }

  function charge({ seats }: Room) {
    const now = Date.now()
    const seated = [...seats]
    for (const lessonId of new Set(seated.flatMap(({ lessons }) => [...lessons.keys()]))) {
      const there = seated.filter(({ lessons }) => lessons.has(lessonId))
      const calls = there.flatMap((one) =>
        there.filter((other) => one.hears(other)).map((other): [Caller, Caller] => [one.who, other.who]),
      )
      if (calls.length) ledger.add(() => chargeHeld(store, lessonId, calls, now))
    }
  }

  /** Who stays is in the next lesson as soon as its time begins. */
  function goOn(room: Room) {
    const { member } = room.place
    for (const lesson of member ? heldIn(store, member) : []) {
      join(room, lesson)
      ledger.add(() => followLesson(store, lesson.objectId))
    }
    charge(room)
  }

  return { join, leave, charge, goOn }
}
