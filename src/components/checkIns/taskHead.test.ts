// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import TaskHead from './TaskHead.vue'

const founder = { objectId: 'founder', nickName: '林老师' }
const other = { objectId: 'other', nickName: '王老师' }
const room = {
  objectId: 'room',
  campInfo: { objectId: 'camp', creater: founder },
  userInfo: { objectId: 'pupil', nickName: '小雨' },
}

it.each([
  ['who gave it', { room, teacher: other }, 'student', '王老师'],
  [
    'who gave it, though the pupil has a name for the founder',
    { room: { ...room, nickByStudent: '林林' }, teacher: other },
    'student',
    '王老师',
  ],
  [
    'the founder as the pupil calls them',
    { room: { ...room, nickByStudent: '林林' }, teacher: founder },
    'student',
    '林林',
  ],
  ['the founder when it is old', { room }, 'student', '林老师'],
  ['the pupil', { room, teacher: other }, 'teacher', '小雨'],
  [
    'the pupil as the camp does, whatever their messenger calls them',
    { room: { ...room, remarkName: '李小雨' }, teacher: other },
    'teacher',
    '李小雨',
  ],
] as const)('homework names %s', (_whom, task, role, name) =>
  expect(mount(TaskHead, { props: { task, role } }).find('.title').text()).toBe(name),
)
