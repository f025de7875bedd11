import { expect, it } from 'vitest'
import { create, find, pointer } from '@/services/request'
import { testPhone, testServer } from '@/services/testing/testPhone'
import { listed } from './people'
import { usePeople } from './usePeople'
import { useRemoval } from './useRemoval'

const server = testServer()
const person = (objectId: string) => listed({ objectId, nickName: objectId } as Parameters<typeof listed>[0])

async function statesOf(teacher: string, student: string) {
  const where = { teacher: pointer('appUserInfo', teacher), student: pointer('appUserInfo', student) }
  return (await find('studentRelationShip', { where })).map(({ state }) => state)
}
const told: string[] = []
async function signIn(userId: string) {
  const toast = (text: string) => void told.push(text)
  await testPhone(server.address, userId).use({
    dialogs: { modal: async () => 'confirm', toast },
  })
  return useRemoval(() => told.push('read anew'))
}

it('ends what is between the two who are shown, by the side that did it', async () => {
  const { removeStudent } = await signIn('teacher001')
  expect(await removeStudent(person('student005'))).toBe(true)
  expect(await statesOf('teacher001', 'student005')).toEqual(['2'])
  expect(await statesOf('teacher001', 'student001')).toEqual(['1'])
  expect(told.splice(0)).toEqual(['移除成功', 'read anew'])

  const { removeTeacher } = await signIn('student001')
  const { teachers, load } = usePeople()
  await load({ sceneType: '2' })
  expect(teachers.value).toHaveLength(1)
  expect(await removeTeacher(teachers.value[0]!)).toBe(true)
  expect(await statesOf('teacher001', 'student001')).toEqual(['3'])
  expect(told.splice(0)).toEqual(['移除成功', 'read anew'])
})

it('takes a pupil who has ended it first for removed, and leaves it at that', async () => {
  const { removeStudent } = await signIn('teacher001')
  expect(await removeStudent(person('student002'))).toBe(true)
  expect(await statesOf('teacher001', 'student002')).toEqual(['3'])
})

it('shows all teachers of a pupil with their pupils, each of them once', async () => {
  await signIn('student005')
  const toUser = (id: string) => pointer('appUserInfo', id)
  for (const teacher of ['service001', 'teacher003'])
    for (const student of ['student005', 'student006'])
      await create('studentRelationShip', { teacher: toUser(teacher), student: toUser(student), state: '1' })
  const { teachers, content, load } = usePeople()
  await load({ sceneType: '2' })
  const ids = (people: { objectId: string }[] | undefined) => people?.map(({ objectId }) => objectId).sort()
  expect(ids(teachers.value)).toEqual(['service001', 'teacher003'])
  expect(ids(content.value)).toEqual(['student005', 'student006'])
})
