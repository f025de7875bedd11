import { expect, it } from 'vitest'
import { create, update } from '../request'
import { testCamps } from '../testing/testCamps'
import { selectAllPayOrderByCamp } from './orders'
import { getCampLessonRecord } from './records'
import { toCamp, toCourse, toLesson, toMember, toUser } from './pointers'

const { camp, newPerson } = testCamps()

it('tells who has paid and who was taught as the camp calls them, and two of one name apart', async () => {
  const { phone, world, token } = await camp('teacher')
  const course = toCourse(world.course)

  /** Somebody who has joined, paid a lesson and had it. */
  async function pupil(nickName: string, remarkName: string) {
    const { objectId } = await newPerson(nickName, '2')
    const student = toUser(objectId)
    const room = { status: 'valid', boardRoomUUID: '', name: '', remarkName, code: '' } as const
    const member = await create('campMember', { ...room, userInfo: student, campInfo: toCamp(world.camp) })
    const studentMember = toMember(member.objectId)
    const chosen = await create('selectedCourse', { student, studentMember, course, lessonBalanceTime: 0 })
    await create('musicClassOrder', {
      appUserInfo: student,
      courseRelation: { __type: 'Pointer', className: 'selectedCourse', objectId: chosen.objectId },
      payDetail: { unitCost: 95, value: 1, type: 'add-course-times', discount: 1 },
      payTarget: 'tolv-course',
      status: 'deal-success',
      mchOrderNo: objectId,
      cash_fee: 95,
    })
    await create('lessonRecord', {
      course,
      student,
      studentMember,
      teacher: toUser(world.teacher),
      lesson: toLesson(objectId),
      studentIdList: [objectId],
      studentInfoList: [],
    })
    return member.objectId
  }
  const left = await pupil('阳光妈妈', '李小雨')
  await pupil('李小雨', '')
  await pupil('小北', '')
  await pupil('', '')
  await update('campMember', left, { status: 'delete' })

  phone.token = token
  const named = [expect.stringMatching(/^139\*{4}\d{4}$/), '小北']
  const number = /^营员号：\d+$/
  const orders = (await selectAllPayOrderByCamp(world.camp)).data!.results
  const numbers = new Map(orders.map(({ buyer, buyerNumber }) => [buyerNumber, buyer]))
  expect(orders.map(({ buyer }) => buyer).sort()).toEqual([...named, '李小雨', '李小雨'])
  expect([...numbers].filter(([text]) => text)).toEqual(Array(2).fill([expect.stringMatching(number), '李小雨']))
  const records = (await getCampLessonRecord(1, world.camp, 'leader')).data!
  const both = [...numbers.keys()].flatMap((text) => (text ? `李小雨（${text}）` : []))
  expect(records.map(({ pupils }) => pupils).sort()).toEqual([...named, ...both.sort()])
})
