/*
 * Checks that the phone's database keeps its rows through a reload, a crash and writers in several
 * documents. `open` loads the app and opens the database, and has to run again after a reload or
 * in a new page; `execute` and `select` then send SQL to it under the name `tolvData`. They run
 * inside the page, so statements and rows cross over as serialised values.
 */
import { expect, test, type Page } from '@playwright/test'

const place = { name: 'tolvData', path: '_doc/tolvData.db' }

/** Opens the app's document; the returned calls run in it, on the phone that pages and web views use. */
async function open(page: Page) {
  await page.goto('/')
  await page.waitForFunction(() => window.phoneHost)
  await page.evaluate((place) => window.phoneHost!.connect(window).phone.database.open(place), place)
}

const select = (page: Page, sql: string) =>
  page.evaluate((sql) => window.phoneHost!.connect(window).phone.database.select('tolvData', { sql }), sql)

/**
 * The statements of one call belong together: the crash test expects them to be kept or lost as a
 * whole.
 */
const execute = (page: Page, ...statements: { sql: string; values?: (string | number)[] }[]) =>
  page.evaluate(
    (statements) => window.phoneHost!.connect(window).phone.database.execute('tolvData', ...statements),
    statements,
  )

test('rows survive a reload', async ({ page }) => {
  await open(page)
  const columns = Array.from({ length: 41 }, (_, k) => `c${k}`).join()
  await execute(page, { sql: `CREATE TABLE wide (${columns})` })

  await page.evaluate(() => {
    const sql = `INSERT INTO wide VALUES (${Array(41).fill('?').join()})`
    const rest = Array.from({ length: 40 }, (_, k) => (k % 2 ? k * 1.5 : `练习 ${k}`))
    // Each row binds 41 values: its number in c0, then text and numbers in turn, so c1 is `练习 0`
    // and c2 is 1.5. The rows are built in the page, which spares sending 41,000 values to it.
    const rows = Array.from({ length: 1000 }, (_, n) => ({ sql, values: [n, ...rest] }))
    return window.phoneHost!.connect(window).phone.database.execute('tolvData', ...rows)
  })

  await page.reload()
  await open(page)
  // The numbers 0 to 999 add up to 999 × 1000 / 2 = 499500, so a lost or doubled row shows in the
  // count or the sum.
  expect(await select(page, 'SELECT COUNT(*), SUM(c0) FROM wide')).toEqual([{ 'COUNT(*)': 1000, 'SUM(c0)': 499500 }])
})

test('a page killed in the middle of a write opens again whole', async ({ context, page }) => {
  await open(page)
  await execute(page, { sql: 'CREATE TABLE pairs (batch, half)' })

  // two batches are complete, and one after the other follows until the page dies
  await page.evaluate(async () => {
    const { database } = window.phoneHost!.connect(window).phone
    const write = (batch: number) => {
      const row = { sql: 'INSERT INTO pairs VALUES (?, ?)', values: [batch, 'x'.repeat(2000)] }
      return database.execute('tolvData', ...Array.from({ length: 100 }, () => row))
    }
    await Promise.all([write(1), write(2)])
    const goOn = async (batch: number): Promise<void> => write(batch).then(() => goOn(batch + 1))
    // Left running on purpose: awaiting this endless chain would keep `evaluate` from returning,
    // and the crash has to hit during a write.
    void goOn(3)
  })
  const chromium = await context.newCDPSession(page)
  // A crashed page may never answer the command, so the test waits for the crash event instead.
  void chromium.send('Page.crash').catch(() => {})
  await page.waitForEvent('crash')

  // A page of the same context sees the same stored data.
  const next = await context.newPage()
  await page.close()
  await open(next)
  expect(await select(next, 'PRAGMA integrity_check')).toEqual([{ integrity_check: 'ok' }])
  const batches = await select(next, 'SELECT COUNT(*) n FROM pairs GROUP BY batch')
  expect(batches.length).toBeGreaterThanOrEqual(2)
  // A batch cut short, say after 37 rows, would add 37 to the set beside 100.
  expect(new Set(batches.map(({ n }) => n))).toEqual(new Set([100]))
})

test('two documents write at once and nothing is lost', async ({ page }) => {
  await open(page)
  await execute(page, { sql: 'CREATE TABLE notes (writer, n UNIQUE)' })

  await page.evaluate(async () => {
    // a web view's document: it reaches the phone through the app's
    const frames = ['a', 'b'].map(() => document.body.appendChild(document.createElement('iframe')))
    const writers = [window, ...frames.map((frame) => frame.contentWindow!)]
    // Every insert reads the highest `n` and adds one. Two inserts working from the same state
    // would choose the same number, and the UNIQUE column would refuse the second.
    const writes = writers.flatMap((view, writer) => {
      const { database } = window.phoneHost!.connect(view).phone
      return Array.from({ length: 20 }, (_, n) =>
        database.execute('tolvData', {
          sql: 'INSERT INTO notes SELECT ?, COALESCE(MAX(n), 0) + 1 FROM notes',
          values: [writer * 1000 + n],
        }),
      )
    })
    await Promise.all(writes)
  })
  // Three writers with 20 rows each make 60; a maximum of 60 as well means the numbers have no
  // gaps.
  expect(await select(page, 'SELECT COUNT(*) c, MAX(n) n FROM notes')).toEqual([{ c: 60, n: 60 }])
})
