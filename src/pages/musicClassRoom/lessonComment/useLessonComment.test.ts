import { beforeEach, expect, it } from 'vitest'
import type { LessonRecord } from '@/data/backend'
import { fakePhone } from '@/phone/fake'
import { createPinia, setActivePinia } from 'pinia'
import { useLessonComment } from './useLessonComment'

let written: unknown
beforeEach(() => {
  setActivePinia(createPinia())
  fakePhone({
    request: async ({ data }) => {
      written = data
      return { status: 200, data: { updatedAt: '2021-03-05 09:05:07' } }
    },
  })
})
const record = (said: Partial<LessonRecord> = {}) => ({ objectId: 'record0001', ...said }) as { objectId: string }

it('keeps one tag of each topic, and writes them in the order of the topics', async () => {
  const report = useLessonComment(record(), 'teacher')
  report.pickOne('速度偏快', ['速度不稳', '速度偏快', '速度偏慢'])
  for (const tag of ['部分完成', '全部完成', '全部完成']) report.pickOne(tag, ['部分完成', '全部完成'])
  expect((await report.submit()).code).toBe('0000')
  expect(written).toMatchObject({
    commentByTeacher: { comment: '', message: '', tagList: ['全部完成', '速度偏快'] },
    scoreByTeacher: 5,
  })
})

it('begins with what the same side has said; without a text only the score is kept', () => {
  const said = { comment: '很好', message: '谢谢', tagList: ['有亲和力', '很有耐心'] }
  const before = record({ commentByStudent: said, scoreByStudent: 3, scoreByTeacher: 1 })
  const rating = useLessonComment(before, 'student')
  expect([rating.score, rating.commentText, rating.message, rating.tags].map(({ value }) => value)).toEqual([
    3,
    '很好',
    '谢谢',
    ['有亲和力', '很有耐心'],
  ])
  const bare = useLessonComment(record({ commentByStudent: { ...said, comment: '' }, scoreByStudent: 2 }), 'student')
  expect([bare.score, bare.message, bare.tags].map(({ value }) => value)).toEqual([2, '', []])
})
