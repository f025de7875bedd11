// @vitest-environment happy-dom
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { createApp, defineComponent, h, onMounted, resolveComponent, type App } from 'vue'
import { fakePhone } from '../fake'
import { topLayer } from '../layers'
import { openFrame } from '../webviews/webviews'
import { appHooks, pageHooks, pages, startPages } from './pages'

/**
 * Each hook writes one line here, so the order of the lines is the order of the events.
 */
let log: string[]
let app: App
/** Pages that hold the back key. */
let held: string[]
/**
 * By name of a page, what it runs during its setup, where hooks may still be asked for.
 */
let inSetup: Record<string, () => void>

/** A page that tells of its life, with a child that tells of its own. */
const page = (name: string) => async () => {
  const hear = (who: string) => {
    pageHooks.onLoad((query) => log.push(`${who} load ${JSON.stringify(query)}`))
    pageHooks.onShow(() => log.push(`${who} show`))
    pageHooks.onReady(() => log.push(`${who} ready`))
    pageHooks.onHide(() => log.push(`${who} hide`))
    pageHooks.onUnload(() => log.push(`${who} unload`))
    pageHooks.onPullDownRefresh(() => log.push(`${who} refresh`))
    onMounted(() => log.push(`${who} mounted`))
  }
  // Rendered only by the page `parent`. Its setup runs with that page's first rendering, after
  // `load` and `show` have been fired.
  const Child = defineComponent(() => (hear(`${name}'s child`), () => h('i')))
  const Parent = defineComponent(() => {
    log.push(`${name} setup`)
    hear(name)
    inSetup[name]?.()
    // `held` is read at each press, so a test can hold a page and let it go while it is open.
    pageHooks.onBackPress(() => held.includes(name))
    return () => h('main', [name, name === 'parent' && h(Child)])
  })
  return { default: Parent }
}

/**
 * `entry` and both tabs leave the app on back, `entry` has no title bar, and `me` can be pulled to
 * refresh. The other pages have no marks.
 */
const MARKS: Record<string, string> = { entry: 'QH', home: 'QT', me: 'QTR' }
const routes = ['entry', 'home', 'me', 'a', 'b', 'parent'].map((name) => ({
  route: `pages/${name}/${name}`,
  marks: MARKS[name],
  title: name === 'a' ? 'A' : undefined,
  page: page(name),
}))
const tabs = ['home', 'me'].map((name) => ({ route: `pages/${name}/${name}`, text: name, icon: '', selectedIcon: '' }))

const go = (name: string) => `/pages/${name}/${name}`
/** What has happened since the last time. */
const news = () => log.splice(0)
/**
 * Pages below stay in the document, and a page that is closing stays until its transition ends;
 * neither is the one in front.
 */
const inFront = () => document.querySelector('.phone-page:not(.below):not(.turn-leave-active)')!
const title = () => inFront().querySelector('h1')?.textContent

async function start(address = '', prepare?: () => Promise<void>) {
  // Set before the start, which goes by the address. The empty default also clears what the test
  // before left there.
  location.hash = address
  const Root = defineComponent(() => {
    onMounted(() => log.push('root mounted'))
    appHooks.onLaunch(() => log.push('launch'))
    appHooks.onAppShow(() => log.push('app show'))
    appHooks.onAppHide(() => log.push('app hide'))
    return () => h(resolveComponent('PageStack'))
  })
  startPages((app = createApp(Root)), { routes, tabs, defaultTitle: '陪练', prepare })
  await expect.poll(inFront).toBeTruthy()
}

beforeEach(() => {
  log = []
  held = []
  inSetup = {}
  document.body.innerHTML = '<div id="screen"><div id="app"></div></div>'
})
afterEach(() => {
  app.unmount()
  vi.restoreAllMocks()
})

it('launches the app, then opens the entry page', async () => {
  await start()
  expect(news()).toEqual([
    'root mounted',
    'launch',
    'app show',
    'entry setup',
    'entry load {}',
    'entry show',
    'entry mounted',
    'entry ready',
  ])
  expect(title()).toBeUndefined()
})

it('tells each page of its life in order', async () => {
  await start()
  await pages.relaunch(go('home'))
  news()
  await pages.open(go('a'), { id: 1 })
  // `home` hides before the new page is set up, and the number 1 arrives as the text "1".
  expect(news()).toEqual(['home hide', 'a setup', 'a load {"id":"1"}', 'a show', 'a mounted', 'a ready'])
  await pages.redirect(go('b'))
  expect(news()).toEqual(['a unload', 'b setup', 'b load {}', 'b show', 'b mounted', 'b ready'])
  await pages.back()
  // `home` was kept below, so it is shown again without a new setup or `load`.
  expect(news()).toEqual(['b unload', 'home show'])
})

it('lets child components hear what happens after they were mounted', async () => {
  await start()
  await pages.open(go('parent'))
  expect(news().filter((line) => line.includes('child'))).toEqual(["parent's child mounted", "parent's child ready"])
  await pages.back()
  expect(news()).toContain("parent's child unload")
})

it('keeps tabs until the next launch', async () => {
  await start()
  await pages.switchTab(go('home'))
  await pages.open(go('me'))
  await pages.open(go('a'))
  await pages.open(go('b'))
  news()
  await pages.switchTab(go('home'))
  // Pages close from the top down. `me` is silent, having been hidden since `a` opened.
  expect(news()).toEqual(['b unload', 'a unload', 'home show'])
  await pages.redirect(go('me'))
  // A redirect to a tab only switches: `me` still lives, and `home` is hidden, not unloaded.
  expect(news()).toEqual(['home hide', 'me show'])
  await pages.relaunch(go('me'))
  expect(news()).toEqual(['me unload', 'home unload', 'me setup', 'me load {}', 'me show', 'me mounted', 'me ready'])
})

it('asks the page before it goes back, and never closes the lowest', async () => {
  await start()
  await pages.relaunch(go('home'))
  await pages.open(go('a'))
  await pages.open(go('b'))
  held = ['b']
  // The back key and `pages.back` both have to ask the page, and both are refused.
  topLayer()!.onBack()
  await pages.back()
  expect(inFront().textContent).toContain('b')
  held = []
  // Two pages lie above `home`, so five steps stop there.
  await pages.back(5)
  expect(inFront().textContent).toContain('home')
  expect(topLayer()?.leaves).toBe(true)
  news()
  await pages.back()
  expect(news()).toEqual([])
})

it('opens one page for two taps, and turns in the order asked', async () => {
  await start()
  await pages.relaunch(go('home'))
  news()
  // All four are asked before the first is done. The second `a` is dropped, then `b` opens, and
  // `back` closes `b` rather than `a`.
  await Promise.all([pages.open(go('a')), pages.open(go('a')), pages.open(go('b')), pages.back()])
  expect(news().filter((line) => /load|show/.test(line))).toEqual([
    'a load {}',
    'a show',
    'b load {}',
    'b show',
    'b unload',
    'a show',
  ])
})

it('lets a page lead on while it opens', async () => {
  // Redirects from within `onLoad`, while `a` is still opening. Nothing waits for that redirect,
  // hence the poll below; going back must then lead to `home`, as `b` took the place of `a`.
  inSetup.a = () => pageHooks.onLoad(() => void pages.redirect(go('b')))
  await start()
  await pages.relaunch(go('home'))
  await pages.open(go('a'))
  await expect.poll(() => inFront().textContent).toContain('b')
  await pages.back()
  expect(inFront().textContent).toContain('home')
})

it('rejects an unknown route with "missing" and stays where it is', async () => {
  await start()
  news()
  await expect(pages.open('/pages/nowhere')).rejects.toMatchObject({ code: 'missing' })
  expect(news()).toEqual([])
})

it('tells the user when a page cannot be loaded, and the next tap tries again', async () => {
  const toast = vi.fn()
  fakePhone({ dialogs: { toast } })
  await start()
  const b = routes.find(({ route }) => route === 'pages/b/b')!
  // Fails once; the next call reaches the real `page` again, which stands for the line being back.
  vi.spyOn(b, 'page').mockRejectedValueOnce(new Error('offline'))
  await expect(pages.open(go('b'))).rejects.toMatchObject({ code: 'failed' })
  expect(toast).toHaveBeenCalledWith('网络错误请重试')
  await pages.open(go('b'))
  expect(inFront().textContent).toContain('b')
})

describe('while the code of a page is on its way', () => {
  /** The line brings it when the test says so. */
  function onSlowLine(name: string) {
    const route = routes.find(({ route }) => route === `pages/${name}/${name}`)!
    // Fetched before the spy replaces `page`, so the test holds the real component and only delays
    // it.
    const code = route.page()
    let arrive = () => {}
    const arrived = new Promise<void>((resolve) => (arrive = resolve))
    vi.spyOn(route, 'page').mockImplementation(() => arrived.then(() => code))
    return arrive
  }
  const marked = () => inFront().querySelector('[aria-current]')?.textContent?.trim()

  it('marks its tab, and a tap elsewhere or the back key takes it back', async () => {
    await start()
    await pages.switchTab(go('home'))
    const arrive = onSlowLine('me')
    const asked = pages.switchTab(go('me'))
    await expect.poll(marked).toBe('me')
    expect(document.querySelector('[aria-label="正在打开"]')).toBeTruthy()
    expect(inFront().textContent).toContain('home')
    // The layer on top is now the one of the waiting page, whose `onBack` gives it up. `asked`
    // then resolves; going back is no error.
    topLayer()!.onBack()
    await asked
    await expect.poll(marked).toBe('home')

    void pages.switchTab(go('me'))
    await expect.poll(marked).toBe('me')
    await pages.open(go('a'))
    expect(inFront().textContent).toContain('a')
    // The code comes after people have gone elsewhere. The switch that follows gives it time to do
    // harm, and the log, not emptied in this test, shows that `me` never loaded.
    arrive()
    await pages.switchTab(go('home'))
    expect(log).not.toContain('me load {}')
  })

  it('stays below what people have opened since', async () => {
    await start()
    const arrive = onSlowLine('a')
    const asked = pages.open(go('a'))
    await expect.poll(() => document.querySelector('[aria-label="正在打开"]')).toBeTruthy()
    // A frame opened meanwhile counts as going elsewhere: `asked` resolves although the code has
    // not come yet.
    const tool = openFrame('', 'TOOL')
    tool.show()
    await asked
    arrive()
    expect(inFront().textContent).toContain('entry')
    tool.close()
  })

  it('holds to a relaunch, which follows something that is done', async () => {
    await start()
    await pages.relaunch(go('home'))
    const arrive = onSlowLine('b')
    const signedOut = pages.relaunch(go('b'))
    await expect.poll(() => document.querySelector('[aria-label="正在打开"]')).toBeTruthy()
    // Neither the back key nor another page may call off a relaunch.
    topLayer()!.onBack()
    void pages.open(go('a'))
    arrive()
    await signedOut
    // Whether or not `a` came on top, `b` is the lowest page now, so one step back has to show it.
    await pages.back()
    expect(inFront().textContent).toContain('b')
  })
})

it('takes the loading sign along with the page that waited for something', async () => {
  const hideLoading = vi.fn()
  fakePhone({ dialogs: { hideLoading } })
  await start()
  await pages.open(go('a'))
  expect(hideLoading).not.toHaveBeenCalled()
  document.querySelector<HTMLElement>('.above [aria-label="返回"]')!.click()
  // The sign belongs to what the closed page waited for; opening a page leaves it alone, as
  // checked above.
  await expect.poll(() => hideLoading).toHaveBeenCalledOnce()
})

it('shows the title of the route, the default one, or what the page sets', async () => {
  await start()
  await pages.open(go('b'))
  expect(title()).toBe('陪练')
  await pages.open(go('a'))
  expect(title()).toBe('A')
  pages.setTitle('春江花月夜')
  // The title reaches the document only with Vue's next rendering.
  await expect.poll(title).toBe('春江花月夜')
})

it('refreshes by call, until the page has finished', async () => {
  await start()
  await pages.switchTab(go('me'))
  news()
  pages.startPullDownRefresh()
  // The event is raised during the call itself, while the sign appears with the next rendering.
  expect(news()).toEqual(['me refresh'])
  await expect.poll(() => inFront().querySelector('[role=status]')).toBeTruthy()
  await pages.open(go('a'))
  // `a` is in front by now, yet the sign on `me` below has to go; so the whole document is
  // searched.
  pages.stopPullDownRefresh()
  await expect.poll(() => document.querySelector('[role=status]')).toBeNull()
})

it('tells app and page of the background', async () => {
  await start()
  news()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  document.dispatchEvent(new Event('visibilitychange'))
  hidden.mockReturnValue(false)
  document.dispatchEvent(new Event('visibilitychange'))
  // The app hears of it before the page, on the way out and on the way back.
  expect(news()).toEqual(['app hide', 'entry hide', 'app show', 'entry show'])
  hidden.mockRestore()
})

it('starts as usual when the address names no page', async () => {
  await start('#/pages/nowhere')
  expect(news()).toContain('entry ready')
})

it('opens the page of the address above the first tab, once the app is prepared', async () => {
  await start('#/pages/a/a?name=%E5%B0%8F', async () => void log.push('prepared'))
  await expect.poll(() => log).toContain('a ready')
  // Nothing loads before `prepare` is through, and `home`, the first tab, is created below `a` so
  // that back has somewhere to go.
  expect(news().filter((line) => /prepared|load/.test(line))).toEqual([
    'prepared',
    'home load {}',
    'a load {"name":"小"}',
  ])
  // what a browser does when the address is changed by hand
  history.pushState(null, '', '#/pages/me/me?x=1')
  // `pushState` raises no event of its own, so the test sends it.
  dispatchEvent(new PopStateEvent('popstate'))
  await expect.poll(() => log).toContain('me ready')
  // The app is not prepared a second time, and only the page of the new address loads.
  expect(news().filter((line) => /prepared|load \{/.test(line))).toEqual(['me load {"x":"1"}'])
})
