/*
 * Checks `storageOver` on plain maps, without IndexedDB. `storeWith` seeds one text, and `kept`
 * follows what the store hands to its `keep` callback, so a test can compare what is read with
 * what would be persisted. Signing in is no call of its own: setting `TOLV_USER_INFO` changes the
 * place of personal keys, so the order of sign-ins and writes matters.
 */
import { describe, expect, it } from 'vitest'
import type { PageParams, UserInfo } from './keys'
import { storageOver } from './storageOver'

const user = { objectId: 'u1', nickName: '小"明"' } as UserInfo

/** A store with one stored text, and what it hands on to be kept. */
function storeWith(key: string, text: string) {
  // The store works on a copy, so `kept` changes through the callback alone and a forgotten `keep`
  // call shows.
  const kept = new Map([[key, text]])
  const storage = storageOver(new Map(kept), (key, text) =>
    text === undefined ? kept.delete(key) : kept.set(key, text),
  )
  return { storage, kept }
}

describe('storage', () => {
  // `decode` parses until the value is no string, hence twice for the second row. `12` parses well
  // but is no object, so it reads as null like broken JSON.
  it.each([
    ['as written', JSON.stringify(user), user],
    ['encoded twice', JSON.stringify(JSON.stringify(user)), user],
    ['a list', '["a"]', ['a']],
    ['empty', '', null],
    ['unreadable', '{"objectId":', null],
    ['no record', '12', null],
    ['null', 'null', null],
  ])('reads a record that is %s', (_, text, expected) => {
    expect(storeWith('TOLV_USER_INFO', text).storage.get('TOLV_USER_INFO')).toEqual(expected)
  })

  // Each of these is valid JSON as well: parsing would turn `123` into a number and take the
  // quotes off `"quoted"`.
  it.each(['123', 'true', '{"a":1}', '"quoted"'])('leaves the text %s a text', (text) => {
    const { storage } = storeWith('osName', 'ios')
    storage.set('albumId', text)
    expect(storage.get('albumId')).toBe(text)
  })

  it('gives fresh copies and keeps what was set, not what became of it', () => {
    const { storage, kept } = storeWith('osName', 'ios')
    const list = ['scale']
    storage.set('searchHistoryList', list)
    // Neither push may reach the store: `set` has already made its text, and each `get` decodes a
    // new list.
    list.push('later')
    storage.get('searchHistoryList')!.push('elsewhere')
    expect(storage.get('searchHistoryList')).toEqual(['scale'])
    expect(kept.get('searchHistoryList')).toBe('["scale"]')
  })

  it('shows nobody what the one before them on this phone did last', () => {
    const piece = (musicScoreName: string) => ({ musicScoreName }) as PageParams
    const { storage } = storeWith('lastTrainMusic', JSON.stringify(piece('of an older version')))
    const signIn = (objectId: string) => storage.set('TOLV_USER_INFO', { objectId } as UserInfo)
    const last = () => storage.get('lastTrainMusic')?.musicScoreName
    signIn('sister')
    // She has no text of her own yet, so the one under the bare key serves. Her next `set` writes
    // to `lastTrainMusic sister` and leaves the bare key alone.
    expect(last()).toBe('of an older version')
    storage.set('lastTrainMusic', piece('hers'))
    signIn('brother')
    storage.set('lastTrainMusic', piece('his'))
    expect(last()).toBe('his')
    signIn('sister')
    expect(last()).toBe('hers')
  })

  it('brings nothing of an older version back that somebody has removed', () => {
    const { storage } = storeWith('searchHistoryList', '["scale"]')
    storage.set('TOLV_USER_INFO', user)
    // Removing only the user's own place would let `get` fall back to the bare key and show
    // `["scale"]` again.
    storage.remove('searchHistoryList')
    expect(storage.get('searchHistoryList')).toBeNull()
  })

  it('forgets a removed key for good', () => {
    const { storage, kept } = storeWith('osName', 'ios')
    storage.remove('osName')
    expect(storage.get('osName')).toBeNull()
    expect(storage.text('osName')).toBeNull()
    expect(kept.size).toBe(0)
  })
})
