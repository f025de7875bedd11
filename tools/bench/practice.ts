import type { Browser } from '@playwright/test'
import { openDatabase } from '../../e2e/app.ts'
import { bundle, run } from '../../e2e/services.ts'
import { freshPhone, ms, say } from './figures.ts'
import { firstSync } from './firstSync.ts'

declare global {
  /** In the document that has the app's statements to itself. */
  var practiceData: typeof import('../../src/practice/index.ts')
}

/** A phone with two years of practice. */
export async function benchPractice(chrome: Browser, origin: string) {
  const page = await freshPhone(chrome, origin)
  await openDatabase(page)
  const written = await page.evaluate(async () => {
    const { database, storage } = window.phoneHost!.connect(window).phone
    const user = {
      objectId: 'bench',
      mobilePhoneNumber: '',
      nickName: '',
      avatarUrl: '',
      unionId: '',
      deviceID: '',
      role: '2',
    }
    storage.set('TOLV_USER_INFO', user)
    const rows = Array.from({ length: 5000 }, (_, i) => {
      const at = new Date(Date.now() - (i * 730 * 86_400_000) / 5000).toISOString().slice(0, 19).replace('T', ' ')
      const values = [
        `run${i}`,
        `Violin-sy-3-1-${(i % 3) + 1}`,
        'bench',
        60 + (i % 40),
        at,
        at,
        at,
        at.slice(11),
        90,
        120,
      ]
      return {
        sql: `INSERT INTO TRAINLIST (objectId, id, userId, compositeScore, trainStartDate, startDateTime, updatedAt,
          timeStamp, trainTimeBySec, stayTimeBySec) VALUES (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)`,
        values,
      }
    })
    const start = performance.now()
    await database.execute('tolvData', ...rows)
    return performance.now() - start
  })
  say('5,000 rows written in one batch', ms(written))

  const frame = await run(page, await bundle('../practice/index.ts', 'practiceData'))
  const today = new Date().toISOString().slice(0, 10)
  const timeOf = (name: 'selectDayListByDate' | 'selectWeekTrainList' | 'selectTrainGroupByDay', of = '') =>
    frame.evaluate(
      async ([name, of]) => {
        const start = performance.now()
        await practiceData[name](of)
        return performance.now() - start
      },
      [name, of] as const,
    )
  say("a day's list out of 5,000 runs", ms(await timeOf('selectDayListByDate', today)))
  say("a week's list", ms(await timeOf('selectWeekTrainList')))
  say('a month', ms(await timeOf('selectTrainGroupByDay', today.slice(0, 7))))
  await page.context().close()

  const context = await chrome.newContext({ serviceWorkers: 'block' })
  say('first sync of 1,000 runs', ms(await firstSync(await context.newPage(), origin)))
  await context.close()
}
