import { expect, type Page, test } from '@playwright/test'
import { chromium } from '../tools/build/chromium'
import { start } from './view'

// without the flag that grants everything
test.use({ launchOptions: { executablePath: chromium(), args: ['--use-fake-device-for-media-stream'] } })

const MICROPHONE = 'android.permission.RECORD_AUDIO'
const CAMERA = 'android.permission.CAMERA'
const OTHER = 'android.permission.VIBRATE'

const answers = (page: Page) =>
  page.evaluate(
    async (names) => ({
      album: await phone.permissions.state('ALBUM'),
      before: await phone.permissions.state('RECORD'),
      ...(await phone.permissions.request(names)),
      after: await phone.permissions.state('RECORD'),
      probe: await phone.permissions.probe('record'),
    }),
    [MICROPHONE, CAMERA, OTHER],
  )

test('what the user grants and refuses', async ({ page, context }) => {
  await context.grantPermissions(['microphone'])
  await start(page)
  expect(await answers(page)).toEqual({
    album: 'authorized',
    before: 'authorized',
    granted: [MICROPHONE, OTHER],
    deniedPresent: [],
    deniedAlways: [CAMERA],
    after: 'authorized',
    probe: true,
  })
})

test('a sound file counts as a permitted microphone', async ({ page, context }) => {
  await context.grantPermissions([])
  await start(page, '', '?microphone=/take.wav')
  expect(await answers(page)).toMatchObject({ before: 'authorized', granted: [MICROPHONE, OTHER], probe: true })
})

test('a sheet tells where the switch is', async ({ page }) => {
  await start(page)
  await page.evaluate(() => phone.permissions.openSettings())
  await expect(page.getByText('打开麦克风和相机')).toBeVisible()
  await page.getByRole('button', { name: '知道了' }).click()
  await expect(page.getByText('打开麦克风和相机')).toBeHidden()
})
