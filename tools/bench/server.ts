import { say, timed } from './figures.ts'

const ROWS = 20_000
const REQUESTS = 400
const AT_ONCE = 8

/** Requests per second with a table as large as a busy school's. */
export async function benchServer(desk: string) {
  for (let start = 0; start < ROWS; start += 50) {
    const requests = Array.from({ length: 50 }, (_, i) => ({
      method: 'POST',
      path: '/1/classes/musicTrain',
      body: { userId: `user${(start + i) % 40}`, id: 'Violin-sy-1-1-1', trainTimeBySec: (start + i) % 600 },
    }))
    await fetch(`${desk}/1/batch`, {
      method: 'POST',
      headers: { 'content-type': 'application/json' },
      body: JSON.stringify({ requests }),
    })
  }
  const where = encodeURIComponent(JSON.stringify({ userId: 'user7', trainTimeBySec: { $gt: 300 } }))
  const ask = async () => {
    const answer = await fetch(`${desk}/1/classes/musicTrain?where=${where}&limit=100&order=-createdAt`)
    const { results } = (await answer.json()) as { results: unknown[] }
    if (results.length !== 100) throw new Error(`${results.length} rows instead of 100`)
  }
  const time = await timed(() =>
    Promise.all(
      Array.from({ length: AT_ONCE }, async () => {
        for (let i = 0; i < REQUESTS / AT_ONCE; i++) await ask()
      }),
    ),
  )
  say('server, 20,000 rows in the table', `${Math.round((REQUESTS / time) * 1000)} requests/s`)
}
