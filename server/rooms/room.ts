import type { Person } from '../../src/data/backend'
import { hasBegun, lessonEnd, ROOM_LEAD_TIME } from '../../src/data/lessons'
import { calledAs, nameAmong } from '../../src/data/names'
import type { People } from '../../src/data/rooms'
import type { Row, Store } from '../backend/store'
import { dateValue } from '../backend/time'
import { same } from '../backend/values'
import { Board } from './boards'
import { isShared, latestOf } from './lessons'
import { ownerOf, type Place, placeAt } from './places'
import type { Seat } from './seats'

/** What is left of a name to the eye: it may hold blanks that nobody sees, and wide letters. */
const looksOf = (name: string) =>
  name.normalize('NFKC').replace(/[\p{Z}\p{C}\p{P}\p{Default_Ignorable_Code_Point}\u2800]/gu, '')

/** A room while somebody is there: who that is, and what they are told of it. */
export class Room {
  readonly board: Board
  readonly seats = new Set<Seat>()
  /** Whose line has broken and who may still come back, with the moment when their place became free. */
  readonly lost = new Map<Seat, number>()
  /** Of a cloud room. */
  private readonly owner?: Person
  private isDeleted = false
  /** When its row was looked at for changes. */
  private followed = 0
  private told?: People

  /** `page` is what lies on the board. */
  constructor(
    private readonly store: Store,
    readonly channel: string,
    public place: Place,
    public page: string,
  ) {
    this.board = new Board(store, place.boardRoomUUID)
    const objectId = place.room?.userInfo.objectId
    if (objectId) this.owner = { objectId, nickName: this.nameOf(objectId), avatarUrl: '' }
  }

  /** Whom the others see. */
  get seen(): Seat[] {
    return [...this.seats].filter(({ who }) => !who.isHidden)
  }
  /** What is held there. */
  get lesson() {
    return this.lessonOf(...this.seats)
  }
  /** What they are here for: of lessons in a row the one that began last. */
  lessonOf(...seats: Seat[]): Row<'appointmentLesson'> | undefined {
    return latestOf(this.store, new Set(seats.flatMap(({ lessons }) => [...lessons.keys()])))
  }

  /** What is held there, who is there, and who belongs to the lesson, or owns the room, and isn't. */
  get people(): People {
    const { lesson, seen, owner } = this
    const course = lesson?.course && this.store.get('course', lesson.course.objectId)
    const belong = lesson ? [...lesson.teacherInfoList, ...lesson.studentInfoList] : []
    if (owner) belong.push(owner)
    const awaited = belong.filter(({ objectId }) => !seen.some(({ who }) => who.user === objectId))
    const lost = [...this.lost.keys()].map((seat) => ({ ...seat.seen, isLost: true }))
    return {
      title: course?.courseName ?? this.place.title,
      people: [...seen.map((seat) => seat.seen), ...lost],
      awaited: awaited.map(calledAs),
      isOver: !!lesson && lessonEnd(lesson).getTime() <= Date.now(),
      isDeleted: this.isDeleted,
    }
  }
  tellPeople() {
    const { people } = this
    if (same(people, this.told)) return
    this.told = people
    for (const seat of this.seats) seat.send(people)
  }

  /** Scores are added and turned on pages outside the room. Only a look `anew` finds that its row is gone. */
  followScores(anew = false) {
    const { room, member } = this.place
    const table = room ? 'musicClassRoom' : 'campMember'
    const { objectId } = (room ?? member)!
    // a row may hold a megabyte of scores, and this asks every second
    const since = !anew && this.followed && dateValue(new Date(this.followed))
    this.followed = Date.now()
    if (since && !this.store.find(table, { where: { objectId, updatedAt: { $gte: since } } }).length) return
    const place = placeAt(this.store, table, objectId)
    this.isDeleted = !!room && !place
    if (!place || same(place.images, this.place.images)) return
    this.place = place
    for (const seat of this.seats) seat.send({ images: place.images })
  }

  /** What this page films: a teacher's its lesson, the owner's a recorded room; one of them is enough. */
  filmFor(seat: Seat): string | undefined {
    const { user, isVisitor, isHidden } = seat.who
    if (!user || isVisitor || isHidden) return undefined
    const lesson = this.lessonOf(seat)
    // whoever comes early waits for the end of the one that is held there
    if (lesson && !hasBegun(lesson) && this.lesson?.objectId !== lesson.objectId) return undefined
    if (!(lesson ? lesson.teacherIdList.includes(user) : this.place.filmedBy === user)) return undefined
    const film = lesson?.objectId ?? ''
    return [...this.seats].some((other) => other !== seat && other.film === film) ? undefined : film
  }

  /** Whether they sit in a lesson of two others, say a colleague who teaches the same pupil and was there before. */
  isBesideLesson({ lessons, who }: Seat): boolean {
    const { lesson } = this
    if (!lesson || who.isHidden || who.isVisitor || who.user === ownerOf(this.place)) return false
    const own = [...lessons.keys()].flatMap((id) => this.store.get('appointmentLesson', id) ?? [])
    if (own.some((one) => one.objectId === lesson.objectId || this.goesOn(one))) return false
    const people = [...this.seats].filter((one) => one.lessons.has(lesson.objectId))
    return people.length > 1 && !isShared(this.store, lesson) && !people.some((one) => one.who.login === who.login)
  }

  /** A lesson that runs over has some minutes, and then ends for who has come for the next one. */
  goesOn(lesson: Row<'appointmentLesson'>): boolean {
    const seats = [...this.seats]
    const isIn = ({ lessons }: Seat) => lessons.has(lesson.objectId)
    const isNew = (seat: Seat) => seat.lessons.size > 0 && !isIn(seat)
    const isLate = Date.now() > lessonEnd(lesson).getTime() + ROOM_LEAD_TIME
    return seats.some(isIn) && !(isLate && seats.some(isNew))
  }

  /** Whether so many places are taken. Who has lost their line in a lesson keeps theirs. */
  isFull(places: number, user: string): boolean {
    const kept = [...this.lost.keys()].filter(({ lessons, who }) => lessons.size && who.user !== user)
    return this.seen.length + kept.length >= places
  }

  /** Anybody may go by the name of a teacher: a child who waits in the teacher's room has to tell them apart. */
  nameFor(user: string, given: string): string {
    const name = nameAmong(given) || this.nameOf(user)
    const { owner } = this
    const isOther = !!owner && owner.objectId !== user && looksOf(owner.nickName) === looksOf(name)
    return isOther ? `${name}（访客）` : name
  }
  /** A room for two is told no name. */
  private nameOf(user: string): string {
    const roomUser = this.store.get('musicClassUser', user)
    if (roomUser) return calledAs({ ...roomUser, mobilePhoneNumber: roomUser.phone })
    const profile = this.store.get('appUserInfo', user)
    return profile ? calledAs(profile) : '访客'
  }
}
