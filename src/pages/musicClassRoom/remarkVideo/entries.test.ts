import { beforeEach, expect, it } from 'vitest'
import { COMMENT_LIST } from '@/data/remarks'
import { useEntries } from './entries'

let position: number
let entries: ReturnType<typeof useEntries>
beforeEach(() => {
  position = 0
  entries = useEntries(() => position)
})
function pauseAt(seconds: number) {
  entries.close()
  position = seconds
  entries.open()
}
const said = () =>
  entries.listed.value.map(({ time, result, customComment }) => [
    time,
    ...result.flatMap(({ tags }) => tags),
    customComment,
  ])

it('two pauses within a second are one entry, with its groups in the order of the catalogue', () => {
  pauseAt(12.9)
  entries.toggle('intonation', '偏高')
  pauseAt(12.1)
  entries.toggle('intonation', '偏低')
  expect(entries.listed.value).toEqual([
    {
      time: 12,
      result: COMMENT_LIST.map(({ type }) => ({ type, tags: type === 'intonation' ? ['偏高', '偏低'] : [] })),
      customComment: '',
    },
  ])
})

it('lists what has a tag or a text, in the order of the pauses, and no mere pause', () => {
  pauseAt(30)
  entries.text.value = '很好'
  pauseAt(40)
  pauseAt(20)
  entries.toggle('rhythm', '偏快')
  pauseAt(50)
  entries.toggle('rhythm', '偏慢')
  entries.toggle('rhythm', '偏慢')
  expect(said()).toEqual([
    [30, '很好'],
    [20, '偏快', ''],
  ])
})

it('keeps what is said before the first pause and after an entry was deleted', () => {
  entries.toggle('resolveWay', '唱乐谱')
  entries.text.value = '先唱'
  expect(said()).toEqual([[0, '唱乐谱', '先唱']])
  entries.remove(entries.current.value!)
  expect([said(), entries.text.value]).toEqual([[], ''])
  position = 7.5
  entries.text.value = '再来'
  expect(said()).toEqual([[7, '再来']])
})
