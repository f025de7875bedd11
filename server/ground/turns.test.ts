import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { expect, it } from 'vitest'
import { createServer } from '../app'
import { readSettings } from './settings'
import { ownTurns, turnsFor } from './turns'

it('keeps nobody behind the many jobs of somebody else, and refuses what is too much', async () => {
  const turn = turnsFor(1, 3)
  const done: string[] = []
  const job = (who: string) => turn(who, async () => void done.push(who))
  const all = Array.from({ length: 5 }, () => job('many'))
  await Promise.allSettled([...all, job('one')])
  expect(done).toEqual(['many', 'many', 'one', 'many', 'many'])
  await expect(all[4]).rejects.toMatchObject({ message: 'too many tries' })
  await expect(job('many')).resolves.toBeUndefined()
})

it('lets people wait for their own job, and for nobody else’s', async () => {
  const turn = ownTurns(3)
  const done: string[] = []
  let end!: () => void
  const long = turn('one', () => new Promise<void>((resolve) => (end = resolve)))
  const next = turn('one', async () => void done.push('one'))
  await turn('other', async () => void done.push('other'))
  expect(done).toEqual(['other'])
  end()
  await Promise.all([long, next])
  expect(done).toEqual(['other', 'one'])
})

it('signs people in while somebody else guesses a hundred passwords at once', async () => {
  const dataDir = mkdtempSync(join(tmpdir(), 'turns-'))
  const server = await createServer({ ...readSettings({}), dataDir, buildDir: '' })
  const answers: number[] = []
  const signIn = async (username: string, password: string, remoteAddress: string) => {
    const query = { username, password }
    const { code = 0 } = (await server.inject({ url: '/1/login', query, remoteAddress })).json()
    answers.push(code)
  }
  const guesses = Array.from({ length: 150 }, (_, i) => signIn('13800000001', `guess ${i}`, '10.0.0.1'))
  await signIn('13800000002', '123456', '10.0.0.2')
  const checked = answers.filter((code) => code === 101).length
  expect(checked).toBeLessThan(10)
  await Promise.all(guesses)
  // those that waited aren't looked at any more once the number has had its twenty
  expect(answers.filter((code) => code === 101).length).toBeLessThan(25)
  expect(answers.filter((code) => code === 10007).length).toBeGreaterThan(125)
  await server.close()
  rmSync(dataDir, { recursive: true })
})
