import { expect, it } from 'vitest'
import { create, update } from '../request'
import { testCamps } from '../testing/testCamps'
import {
  getAllStudentWithSelectedCourseCountByCampId as studentsOf,
  getAllTeacherWithSelectedCourseCountByCampId as teachersOf,
  getStudentWithSelectedCourseCountByCampIdAndTeacherId as ownStudentsOf,
} from './people'
import { toCamp, toCourse, toMember, toUser } from './pointers'

const { camp, newPerson } = testCamps()
const FIRST = { skip: 0, limit: 10 }

/** Who has joined a camp, and how they choose a course. */
function joining(camp: string) {
  const campInfo = toCamp(camp)
  const room = { campInfo, status: 'valid', boardRoomUUID: '', code: '', name: '' } as const
  const join = async (nickName: string, role: '1' | '2' = '2', remarkName = '') => {
    const { objectId } = await newPerson(nickName, role)
    return {
      userId: objectId,
      id: (await create('campMember', { ...room, remarkName, userInfo: toUser(objectId) })).objectId,
    }
  }
  const select = (course: string, { id, userId }: { id: string; userId: string }) =>
    create('selectedCourse', {
      course: toCourse(course),
      student: toUser(userId),
      studentMember: toMember(id),
      lessonBalanceTime: 3,
    })
  return { join, select }
}

/** Thirty pupils; the last learns the trumpet with another teacher, the one before is called otherwise in the camp. */
async function bigCamp() {
  const { phone, world, token } = await camp('teacher')
  const { join, select } = joining(world.camp)
  for (let i = 2; i < 29; i++) await join(`pupil${i}`)
  const named = await join('pupil29', '2', '小明')
  const last = await join('pupil30')
  const other = await join('other', '1')
  const { objectId: trumpet } = await create('course', {
    courseName: '小号',
    coursePrice: '95',
    musicianTag: '小号',
    courseWay: 'online',
    courseDuration: 30,
    camp: toCamp(world.camp),
    teacherIdList: [other.userId],
    teacherInfoList: [],
    lastOpenDate: '',
    courseDetail: [],
  })
  await select(trumpet, last)
  await select(world.course, named)
  await select(world.course, last)
  phone.token = token
  return { phone, world }
}

it('finds people by name and instrument who aren’t among the first, and counts them all', async () => {
  const { phone, world } = await bigCamp()
  const asked: string[] = []
  phone.between = ({ url }, pass) => {
    asked.push(url.split('/').at(-1)!)
    return pass()
  }
  const found = async (answer: ReturnType<typeof studentsOf | typeof teachersOf>) => {
    const { results, count } = (await answer).data!
    const told = results.map(({ remarkName, userInfo, _selectedCourse }) =>
      [remarkName || userInfo.nickName, _selectedCourse.length].join(' '),
    )
    return [count, ...told]
  }
  const students = (search: object) => found(studentsOf(world.camp, search, FIRST))
  const own = (search: object) => found(ownStudentsOf(world.camp, world.teacher, search, FIRST))

  expect(await students({})).toHaveLength(11)
  expect(asked).toEqual(['selectedCourse', 'campMember', 'selectedCourse'])
  expect((await students({}))[0]).toBe(30)
  expect(await students({ name: 'pupil30' })).toEqual([1, 'pupil30 2'])
  expect(await students({ name: '小明' })).toEqual([1, '小明 1'])
  expect(await students({ name: 'pupil29' })).toEqual([0])
  expect(await students({ tag: '小号' })).toEqual([1, 'pupil30 2'])
  expect(await students({ tag: '长笛' })).toEqual([2, '小明 1', 'pupil30 2'])
  expect(await students({ tag: '长笛', name: 'pupil' })).toEqual([1, 'pupil30 2'])

  asked.length = 0
  expect(await own({})).toEqual([2, '小明 1', 'pupil30 1'])
  expect(asked).toEqual(['selectedCourse', 'campMember'])
  expect(await own({ tag: '小号' })).toEqual([0])
  expect(await found(teachersOf(world.camp, { name: 'oth' }, FIRST))).toEqual([1, 'other 1'])
})

it('lists who has left the camp until they have paid what they owe', async () => {
  const { phone, world, token } = await camp('teacher')
  const { join, select } = joining(world.camp)
  const [owing, settled, later] = [await join('owing'), await join('settled'), await join('later')]
  const chosen = [
    await select(world.course, owing),
    await select(world.course, settled),
    await select(world.course, later),
  ]
  await update('selectedCourse', chosen[0]!.objectId, { lessonBalanceTime: -1 })
  await update('selectedCourse', chosen[2]!.objectId, { requirePayTimes: 2 })
  for (const { id } of [owing, settled, later]) await update('campMember', id, { status: 'delete' })
  const names = async () => {
    const { results, count } = (await studentsOf(world.camp, {}, FIRST)).data!
    return [count, ...results.map(({ userInfo }) => userInfo.nickName)]
  }
  phone.token = token
  expect(await names()).toEqual([3, 'pupil', 'owing', 'later'])
  phone.token = ''
  await update('selectedCourse', chosen[0]!.objectId, { lessonBalanceTime: 9 })
  phone.token = token
  expect(await names()).toEqual([2, 'pupil', 'later'])
})

it('names no more people in an address than it reads, however many a teacher has', async () => {
  const { phone, world, token } = await camp('teacher')
  const { join, select } = joining(world.camp)
  for (let i = 0; i < 24; i++) await select(world.course, await join(`pupil${i}`))
  phone.token = token
  let most = 0
  phone.between = ({ data }, pass) => {
    const { where } = data as { where: string }
    most = Math.max(most, where.match(/"[0-9a-f]{10}"/g)?.length ?? 0)
    return pass()
  }
  const lists = [{}, { tag: '长笛' }].flatMap((search) =>
    [0, 10, 20].map((skip) => ownStudentsOf(world.camp, world.teacher, search, { skip, limit: 10 })),
  )
  lists.push(studentsOf(world.camp, { tag: '长笛' }, { skip: 0, limit: 10 }))
  const read = (await Promise.all(lists)).map((found) => found.data!)
  expect(read.map(({ count }) => count)).toEqual(Array(7).fill(24))
  expect(read.map(({ results }) => results.length)).toEqual([10, 10, 4, 10, 10, 4, 10])
  const ids = read.slice(0, 3).flatMap(({ results }) => results.map(({ objectId }) => objectId))
  expect(new Set(ids).size).toBe(24)
  expect(most).toBeLessThan(15)
})
