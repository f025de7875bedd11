import { beforeEach, expect, it } from 'vitest'
import type { LessonRecord, Rating } from '@/data/backend'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import { createPinia, setActivePinia } from 'pinia'
import { useLessonComment } from './useLessonComment'

let written: unknown
let told = ''
beforeEach(() => {
  setActivePinia(createPinia())
  useAppStore().userInfo.objectId = 'pupil'
  fakePhone({
    dialogs: { takeBack: () => () => {}, toast: (text) => void (told = text) },
    request: async ({ data }) => {
      written = data
      return { status: 200, data: { updatedAt: '2021-03-05 09:05:07' } }
    },
  })
})
const open = (side: 'teacher' | 'student', said: Partial<LessonRecord> & { ratings?: Rating[] } = {}) =>
  useLessonComment({ objectId: 'record0001', ...said } as object, side, () => {})

it('keeps one tag of each topic, and writes them in the order of the topics', async () => {
  const report = open('teacher')
  report.pickOne('速度偏快', ['速度不稳', '速度偏快', '速度偏慢'])
  for (const tag of ['部分完成', '全部完成', '全部完成']) report.pickOne(tag, ['部分完成', '全部完成'])
  expect(await report.submit()).toBe(true)
  expect(written).toMatchObject({
    commentByTeacher: { comment: '', message: '', tagList: ['全部完成', '速度偏快'] },
    scoreByTeacher: 5,
  })
  expect(told).toBe('评论成功')
})

it('begins with what the same person has said, with or without a text', () => {
  const said = { message: '谢谢', tagList: ['有亲和力', '很有耐心'], score: 3 }
  const ratings = [
    { studentId: 'another', ...said, score: 1 },
    { studentId: 'pupil', ...said, comment: '' },
  ]
  const shown = ({ score, commentText, message, tags }: ReturnType<typeof open>) =>
    [score, commentText, message, tags].map(({ value }) => value)
  expect(shown(open('student', { ratings }))).toEqual([3, '', '谢谢', ['有亲和力', '很有耐心']])
  expect(shown(open('student', { ratings: ratings.slice(0, 1), scoreByTeacher: 1 }))).toEqual([5, '', '', []])
  const commentByTeacher = { comment: '', message: '', tagList: ['全部完成'] }
  expect(shown(open('teacher', { ratings, commentByTeacher, scoreByTeacher: 4 }))).toEqual([4, '', '', ['全部完成']])
})
