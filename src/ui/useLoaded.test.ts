import { expect, it, vi } from 'vitest'
import { useLoaded } from './useLoaded'

it.each([
  ['fails', 'the connection broke'],
  ['answers', undefined],
])('an older request that %s changes nothing, before the newer one has answered or after', async (_how, error) => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  const asked: ((error?: string) => void)[] = []
  const { content, busy, failed, load } = useLoaded(
    (name: string) =>
      new Promise<string>((resolve, reject) =>
        asked.push((error) => (error ? reject(new Error(error)) : resolve(name))),
      ),
  )
  const loads = ['first', 'second', 'last'].map((name) => load(name))
  asked[0]!(error)
  await loads[0]
  expect([content.value, busy.value, failed.value]).toEqual([undefined, true, false])
  asked[2]!()
  await loads[2]
  asked[1]!(error)
  await loads[1]
  expect([content.value, busy.value, failed.value]).toEqual(['last', false, false])
})
