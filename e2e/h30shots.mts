import { chromium } from '@playwright/test'
import { chromium as exe } from '../tools/build/chromium.ts'
import { soundOf } from './take.ts'
const b = await chromium.launch({ executablePath: exe(), args: ['--use-fake-ui-for-media-stream','--use-fake-device-for-media-stream','--autoplay-policy=no-user-gesture-required'] })
const notes = (p: number) => soundOf([{ pitch: p, start: 0.3, length: 20 }], [])
const only = process.argv[2]
const jobs: [string, string, object | null, number, number][] = [
  ['tuner-trombone', 'tuner', { metroType: 'tuner-mode', instrument: 'Trombone' }, 70.2, 0],
  ['tuner-flute', 'tuner', { metroType: 'tuner-mode', instrument: 'Flute' }, 69.01, 0],
  ['tuner-violin', 'tuner', { metroType: 'tuner-mode', instrument: 'Violin' }, 69.3, 0],
  ['tuner-cello', 'tuner', { metroType: 'tuner-mode', instrument: 'Cello' }, 57.01, 0],
  ['tuner-guitar', 'tuner', { metroType: 'tuner-mode', instrument: 'ClassicalGuitar' }, 40.1, 0],
  ['metro', 'metronome', { metroType: 'metro' }, 60, 0],
  ['pitch', 'metronome', { metroType: 'follow-pitch' }, 61.15, 0],
  ['noise', 'noiseDetect', null, 60, 0],
  ['poster21', 'qrcode', { qrconfig: 'activity21' }, 60, 0],
  ['posterHome', 'qrcode', { qrconfig: 'homeWork', campName: '暑期打卡营' }, 60, 0],
  ['posterRank', 'qrcode', { qrconfig: 'activityRank' }, 60, 0],
]
for (const [size, device] of [[{ width: 390, height: 844 }, 'iphone'], [{ width: 820, height: 1180 }, 'ipad']] as const)
  for (const [name, app, params, pitch] of jobs) {
    if (only && !name.startsWith(only)) continue
    const page = await b.newPage({ viewport: size, deviceScaleFactor: 1, hasTouch: true })
    page.on('console', (m) => m.type() === "error" && console.log(name, m.text()))
    page.on('pageerror', (m) => console.log(name, 'pageerror', m.message))
    await page.route(/\/take\.wav$/, (r) => r.fulfill({ contentType: 'audio/wav', body: notes(pitch) }))
    await page.goto(`http://127.0.0.1:8130/?microphone=/take.wav&device=${device}#/pages/test/test`)
    await page.locator(`[data-route="pages/test/test"]`).waitFor({timeout:8000}).catch(async () => { await page.screenshot({path:"/tmp/h30/shots/fail.png"}); console.log(page.url(), await page.evaluate(() => document.body.innerHTML.slice(0, 1500))); process.exit() })
    await page.evaluate(([app, params]) => {
      const { phone } = window.phoneHost!.connect(window) as any
      if (app === 'qrcode') phone.storage.set('ANSWER_ID', { id: 'a1b2c3d4e5', url: '/static/svg/avatar.svg', name: '小音符', ...params })
      else if (params) phone.storage.set('HYBRID_TUNNER_PARAMS', params)
      phone.webviews.create(app, 'X', { popGesture: 'none', width: '100%', height: '100%', statusbar: { background: '#fff' } }).show()
    }, [app, params] as const)
    await page.waitForTimeout(1800)
    await page.screenshot({ path: `/tmp/h30/shots/${name}-${device}.png` })
    await page.close()
  }
await b.close()
