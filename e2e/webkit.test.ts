import { writeFileSync } from 'node:fs'
import { expect, test } from './app'
import { soundOf } from './take'
import { hasWebKit, until, WebKitPhone } from './webkit/phone'

/** Four clicks and the first two bars of the scale, a fifth of a second late: a phone's loudspeaker takes its time. */
const FIRST_NOTE = 5.25
const CLICKS = [4, 3, 2, 1].map((beats) => FIRST_NOTE - beats)
const SCALE = [60, 62, 64, 65, 67, 69, 71, 72].map((pitch, i) => ({ pitch, start: FIRST_NOTE + i, length: 0.95 }))

test('a first lesson in the engine of every iPhone', async ({ world, baseURL }, info) => {
  test.skip(!hasWebKit(), 'needs the WebKit packages of Debian that tools/setup.js names')
  const person = await world.newPerson('果果')
  const phone = new WebKitPhone()
  try {
    await phone.start()
    await test.step('signs in', async () => {
      await phone.goTo(`${baseURL}/#/pages/login/login`)
      await phone.tap('密码登录')
      await phone.type('请输入手机号', person.phone)
      await phone.type('请输入密码', '123456')
      const [, y] = await phone.find('我已阅读')
      const x = await phone.evaluate(() => document.querySelector('label input')!.getBoundingClientRect().x)
      await phone.tapAt([x + 6, y])
      await phone.tap('登录')
      await phone.arrivesAt('pages/find/find')
    })
    await test.step('downloads a level', async () => {
      await phone.tap('AI陪练')
      await phone.tap('长笛')
      await phone.tap('确定')
      await phone.sees('登记个人信息')
      await phone.tap('取消')
      await phone.tap('请选择考级级别')
      await phone.tap('确定')
      await phone.tap('一级')
      await phone.sees('需要下载当前乐谱资源')
      await phone.tap('确定')
      await until('the level', () =>
        phone.evaluate(() => {
          const chosen = '.phone-page:not(.below) [role=radio][aria-checked=true]'
          return document.querySelector<HTMLElement>(chosen)?.innerText.trim() === '一级'
        }),
      )
      await phone.tap('确定')
      await phone.arrivesAt('pages/music/train/train')
    })
    await test.step('opens a piece', async () => {
      await phone.tap('C大调音阶')
      await phone.sees('需要使用麦克风')
      await phone.tap('确定')
      await until('the score', async () => {
        await phone.enterView() // anew: the frame loads another document meanwhile
        return phone.evaluate(() => document.body.innerText.includes('请选择练习起始小节'))
      })
    })
    await test.step('plays, with sound, and is judged', async () => {
      await phone.leaveView()
      await phone.evaluate((microphone) => {
        const bytes = Uint8Array.from(atob(microphone), (letter) => letter.charCodeAt(0))
        window.bench!.set({ microphone: URL.createObjectURL(new Blob([bytes], { type: 'audio/wav' })) })
      }, soundOf(SCALE, CLICKS).toString('base64'))
      await phone.enterView()
      await phone.evaluate(() => {
        const { start } = AudioBufferSourceNode.prototype
        const played = Object.assign(window, { played: [] as BaseAudioContext[] }).played
        AudioBufferSourceNode.prototype.start = function (...when) {
          played.push(this.context)
          return start.apply(this, when)
        }
      })
      const tapBar = async (share: number) =>
        phone.tapAt(
          await phone.evaluate((share) => {
            const { left, top, width, height } = document.querySelector('#score-canvas')!.getBoundingClientRect()
            return [left + share * width, top + height / 2] as [number, number]
          }, share),
        )
      await tapBar(0.1)
      await phone.sees('请选择分段练习结束小节')
      await tapBar(0.4)
      await phone.tap('确定')
      await phone.tap('评测')
      await phone.tap('开始')
      await phone.sees('查看具体分析', 40_000)
      const [result, sounds] = await phone.evaluate(() => {
        const { played } = window as unknown as { played: BaseAudioContext[] }
        const text = document.querySelector<HTMLElement>('[role=dialog]')!.innerText.replace(/\s+/g, '')
        return [text, played.filter(({ state }) => state === 'running').length] as const
      })
      expect(result).toContain('音准错：0个')
      expect(result).toContain('90/90分')
      // four clicks count in, and one goes with every note
      expect(sounds).toBeGreaterThanOrEqual(12)
    })
    await test.step('finds the run after a restart without network', async () => {
      await phone.tap('查看具体分析')
      await phone.tap('返回')
      // the way out of the page comes to lie there, and takes no tap for a moment
      await phone.find('返回')
      await new Promise((later) => setTimeout(later, 1000))
      await phone.tap('返回')
      await phone.leaveView()
      await phone.sees('最高分')
      await phone.close()
      await phone.open()
      await phone.goTo(`${baseURL}/?network=off#/pages/music/train/train`)
      await phone.sees('是否继续练习')
      await phone.tap('取消')
      await phone.sees('最高分')
    })
    await phone.close()
  } catch (error) {
    const screen = await phone.picture().catch(() => undefined)
    if (screen) writeFileSync(info.outputPath('screen.png'), screen)
    throw error
  } finally {
    phone.end()
  }
})
