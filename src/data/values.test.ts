import { expect, it } from 'vitest'
import { reactive } from 'vue'
import { forMatTime } from './remarks'
import { base64encode, deepClone, hidPhoneNumber, parseJSONStr, parseSceneParams, removeByValue } from './values'

it('copies records and lists, and nothing else', () => {
  const date = new Date()
  const source = reactive({ list: [{ a: 1 }], date, none: null })
  const copy = deepClone(source)
  source.list[0]!.a = 2
  expect(copy).toEqual({ list: [{ a: 1 }], date, none: null })
  expect(structuredClone(copy)).toEqual(copy) // nothing reactive is left in it
})

it('hides the middle of a phone number', () => {
  expect(hidPhoneNumber('13812345678')).toBe('138****5678')
  expect(hidPhoneNumber('')).toBe('Vexa陪练用户')
})

it('reads JSON, or an empty record', () => {
  expect([parseJSONStr('{"a":1}'), parseJSONStr('{a')]).toEqual([{ a: 1 }, {}])
})

it('reads the fields of a scene', () => {
  expect(parseSceneParams('id%3D12%26name%3D%E5%B0%8F%E9%9B%A8')).toEqual({ id: '12', name: '小雨' })
})

it('takes out the first equal element, text or number', () => {
  const list = [3, 1, 2, 1]
  removeByValue(list, '1')
  removeByValue(list, 9)
  expect(list).toEqual([3, 2, 1])
})

it.each([
  ['abc', 'YWJj'],
  ['', ''],
  ['é中', 'w6nkuK0='],
  ['\0', 'wIA='],
  ['😀', '7aC97biA'],
])('encodes %j as %s', (text, code) => expect(base64encode(text)).toBe(code))

it.each([
  [0, '00', '00', '00'],
  [125, '05', '02', '00'],
  [3725, '05', '62', '01'],
  [6000, '00', '00', '01'],
  [12.7, '12', '00', '00'],
])('%s seconds are shown as %s, %s, %s', (time, seconds, minus, hours) =>
  expect(forMatTime(time)).toEqual({ seconds, minus, hours }),
)
