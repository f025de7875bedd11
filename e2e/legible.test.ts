import type { Frame, Locator } from '@playwright/test'
import { chromium } from '../tools/build/chromium'
import { expect, test } from './app'

// a small phone whose owner reads at 130 %
test.use({
  viewport: { width: 360, height: 640 },
  launchOptions: { executablePath: chromium(), args: ['--blink-settings=defaultFontSize=21'] },
})

/** Texts of the page in front that are small, pale, cut or out of their box. Names of people and pieces may end in "…". */
function faults(textSize: string) {
  document.documentElement.style.fontSize = textSize
  const page = document.querySelector('.phone-page[aria-hidden="false"]') ?? document.body
  const found = new Set<string>()
  const { scrollWidth, clientWidth } = page.querySelector('.phone-scroller') ?? document.scrollingElement!
  if (scrollWidth > clientWidth + 1) found.add(`the page is ${scrollWidth} px wide`)

  type Colour = [red: number, green: number, blue: number, alpha: number]
  const colour = (value: string) => {
    const [red, green, blue, alpha = 1] = value.match(/[\d.]+/g)!.map(Number)
    return [red, green, blue, alpha] as Colour
  }
  const light = (value: Colour) => {
    const [red, green, blue] = value.map((part) => ((part / 255 + 0.055) / 1.055) ** 2.4) as Colour
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue + 0.05
  }
  /** Nothing where it isn't one plain colour. */
  function ground(element: Element | null): Colour | undefined {
    if (!element) return [255, 255, 255, 1]
    const { backgroundColor, backgroundImage, position } = getComputedStyle(element)
    const own = colour(backgroundColor)
    if (backgroundImage !== 'none') return
    if (own[3] === 1) return own
    return own[3] || position === 'absolute' ? undefined : ground(element.parentElement)
  }

  const texts = document.createTreeWalker(page, NodeFilter.SHOW_TEXT)
  const range = document.createRange()
  while (texts.nextNode()) {
    const text = texts.currentNode
    const words = text.textContent!.trim()
    const holder = text.parentElement!
    range.selectNodeContents(text)
    const at = range.getBoundingClientRect()
    // what is only read aloud is a pixel large; words in a drawing are part of the picture
    if (!words || at.width < 3 || !holder.checkVisibility({ visibilityProperty: true }) || holder.closest('svg'))
      continue
    const { fontSize, color } = getComputedStyle(holder)
    const size = parseFloat(fontSize)
    if (size < 12) found.add(`${words}: ${size} px`)

    const behind = holder.closest(':disabled') ? undefined : ground(holder)
    if (behind) {
      const [darker, lighter] = [light(colour(color)), light(behind)].sort((a, b) => a - b) as [number, number]
      if (lighter / darker < (size < 24 ? 4.5 : 3)) found.add(`${words}: ${color} on ${behind}`)
    }

    for (let box: Element | null = holder; box && page.contains(box); box = box.parentElement) {
      const { display, overflowX, overflowY, textOverflow, backgroundColor } = getComputedStyle(box)
      if (display === 'inline' || display === 'contents') continue
      if (textOverflow === 'ellipsis' || /auto|scroll/.test(overflowX + overflowY)) break
      const frames = box.matches('button') || overflowX !== 'visible' || colour(backgroundColor)[3]
      const edge = box.getBoundingClientRect()
      const aside = Math.max(edge.left - at.left, at.right - edge.right)
      // a line may be lower than its letters could be
      const above = Math.max(edge.top - at.top, at.bottom - edge.bottom) - size / 4
      if (frames && Math.max(aside, above) > 1.5) found.add(`${words}: out of its ${box.localName}.${box.className}`)
    }
  }
  return [...found]
}

async function isLegible(frame: Frame, shown: Locator) {
  await expect(shown.first()).toBeVisible()
  // as the phone is set, and as most people have it
  for (const textSize of ['', '16px']) await expect.poll(() => frame.evaluate(faults, textSize)).toEqual([])
}

const CAMP = { campId: 'cb46765657' }
const room = (page: string) => `/pages/musicClassRoom/${page}/${page}`

for (const [phone, role, tabs, pages] of [
  [
    '13800000001',
    'teacher',
    { 发现: '名师课', 云琴房: '小雨的琴房', 师生陪练: '课表', 我: '我的学生' },
    [
      [room('campMyStudentList'), '许小雨', { ...CAMP, role: 'teacher' }],
      [room('openAppointment'), '星期一'],
      ['/pages/myStudent/myStudent', '小雨', { sceneType: '1' }],
      ['/pages/band/myBand/myBand', '长笛'],
    ],
  ],
  [
    '13800000002',
    'pupil',
    { 发现: '名师课', 云琴房: '小雨的琴房', 师生陪练: '预约', 我: '立即推荐' },
    [
      [room('campPayOrder'), '实付', { ...CAMP, role: 'student' }],
      ['/pages/music/daily/daily', '最近七天练习曲目'],
      ['/pages/music/calender/calender', '一'],
      ['/pages/music/setTrainList/setTrainList', '小提琴'],
      ['/pages/setting/setTrainPara/setTrainPara', '标准音A'],
      ['/pages/test/test_pieces', '上一周'],
    ],
  ],
] as [string, string, Record<string, string>, [string, string, Record<string, string>?][]][])
  test(`a ${role} reads every tab and the pages behind it in large letters`, async ({ world }) => {
    const { page, front, open } = await world.as({ phone }, 'pages/find/find')
    for (const [tab, text] of Object.entries(tabs)) {
      await page.locator('.phone-tabs').getByRole('button', { name: tab, exact: true }).click()
      await isLegible(page.mainFrame(), front.getByText(text))
      await expect(front.getByRole('button', { name: /^\s*$/ })).toHaveCount(0)
    }
    for (const [route, text, query] of pages) {
      await open(route, query)
      await isLegible(page.mainFrame(), page.locator(`[data-route="${route.slice(1)}"]`).getByText(text))
      await page.evaluate(() => window.bench!.back())
      await expect(page.locator(`[data-route="${route.slice(1)}"]`)).toBeHidden()
    }
  })

test('theory is read in large letters, too', async ({ page }) => {
  const press = (name: string) => page.getByRole('button', { name, exact: true }).click()
  await page.goto('/hybrid/html/pages/musicTheory/index.html#/train')
  for (const tab of ['乐理基础', '考点分析', '专项训练', '模拟真题', '练习记录']) {
    await page.getByRole('tab', { name: tab }).click()
    await isLegible(page.mainFrame(), page.getByRole('tab', { name: tab, selected: true }))
  }
  await page.goto('/hybrid/html/pages/musicTheory/index.html#/train/apaperList?type=pitchIdentify')
  await isLegible(page.mainFrame(), page.getByText('1/15'))
  await press('交卷')
  await isLegible(page.mainFrame(), page.getByRole('button', { name: /^第15题/ }))
  await press('交卷')
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await press('全部解析')
  await isLegible(page.mainFrame(), page.getByText('你答错了'))
})

test('a page in the page is named after its title', async ({ page }) => {
  await page.goto('/?user=13800000002#/pages/musicTrain/musicTrain')
  await expect(page.getByTitle('RAdu', { exact: true })).toBeVisible()
})
