// @vitest-environment happy-dom
import { mount, type VueWrapper } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest'
import { nextTick, type Component } from 'vue'
import { storage, type RequestOptions } from '@/phone'
import { fakePhone } from '@/phone/fake'
import { useAppStore } from '@/store'
import ActionSheetModel from './ActionSheetModel/ActionSheetModel.vue'
import Confirm from './Confirm/Confirm.vue'
import Dialog from './Dialog/Dialog.vue'
import FillUserInfo from '@/pages/music/train/FillUserInfo.vue'
import ModalInput from './ModalInput/ModalInput.vue'

// the build adds these styles to every widget; plain Node cannot read them
vi.mock('vant/es/popup/style/index', () => ({}))

/** Whoever has the back key now. */
let pressBack: (() => void) | undefined
let mounted: VueWrapper
function show(component: Component, props = {}, slots = {}) {
  mounted = mount(component, { props, slots, attachTo: document.body })
  vi.advanceTimersByTime(300)
}
const tap = (text: string) =>
  mounted
    .findAll('button')
    .find((button) => button.text() === text)!
    .trigger('click')

const tapBeside = () => mounted.find('.van-overlay').trigger('click')

const takeBack = (run: () => void) => {
  pressBack = run
  return () => void (pressBack = undefined)
}

beforeEach(() => {
  vi.useFakeTimers()
  fakePhone({ dialogs: { takeBack } })
})
afterEach(() => mounted.unmount())

it('leaves the back key to the page in front until its own page is there', async () => {
  let comeBack = () => {}
  fakePhone({ dialogs: { takeBack }, onShow: (run) => void (comeBack = run) })
  const page = document.body.appendChild(document.createElement('div'))
  page.setAttribute('aria-hidden', 'true')
  mounted = mount(Dialog, { props: { visible: true }, attachTo: page })
  await nextTick()
  expect(pressBack).toBeUndefined()
  page.setAttribute('aria-hidden', 'false')
  comeBack()
  await nextTick()
  pressBack!()
  expect(mounted.emitted('update:visible')).toEqual([[false]])
})

describe('Confirm', () => {
  const question = { title: '提示', content: '确定退出吗？', isVisible: true }

  it('hands out the way to close it and leaves the decision to the caller', async () => {
    show(Confirm, question)
    await tap('取消')
    await tap('确定')
    expect(mounted.emitted('update:isVisible')).toBeUndefined()
    const [[close]] = mounted.emitted('submit') as [[() => void]]
    close()
    expect(mounted.emitted('update:isVisible')).toEqual([[false]])
  })

  it('asks to be hidden by a tap beside it and by the back key, which answers nothing', async () => {
    show(Confirm, question)
    await tapBeside()
    pressBack!()
    expect(mounted.emitted('update:isVisible')).toEqual([[false], [false]])
    expect(Object.keys(mounted.emitted())).not.toEqual(expect.arrayContaining(['submit']))
    await mounted.setProps({ isVisible: false })
    expect(pressBack).toBeUndefined()
  })

  it('hears nothing of a double tap on what opens it', async () => {
    show(Confirm, { ...question, isVisible: false })
    await mounted.setProps({ isVisible: true })
    vi.advanceTimersByTime(299)
    await tapBeside()
    expect(mounted.emitted('update:isVisible')).toBeUndefined()
    vi.advanceTimersByTime(1)
    await tapBeside()
    expect(mounted.emitted('update:isVisible')).toEqual([[false]])
  })

  it.each([
    ['560rpx', 'calc(560 * var(--rpx))'],
    [undefined, '50%'],
  ])('with width %s is %s wide on a phone', (width, drawn) => {
    show(Confirm, { ...question, width })
    expect(mounted.find('#confirm').attributes('style')).toContain(drawn)
  })

  it('is named by its title, takes the focus and gives it back', async () => {
    const opener = document.body.appendChild(document.createElement('button'))
    opener.focus()
    show(Confirm, { ...question, isVisible: false })
    await mounted.setProps({ isVisible: true })
    await nextTick()
    const box = mounted.find('[role=dialog]')
    expect(document.activeElement).toBe(box.element)
    expect(document.getElementById(box.attributes('aria-labelledby')!)!.textContent).toBe('提示')
    await mounted.setProps({ isVisible: false })
    expect(document.activeElement).toBe(opener)
  })
})

it('Dialog shows what the caller puts into it', () => {
  show(Dialog, { visible: true, title: '课程' }, { default: '<i>内容</i>', footer: '<b>好</b>' })
  expect(mounted.find('#dialog').text()).toBe('课程内容好')
})

describe('ModalInput', () => {
  const input = () => mounted.find('input')

  it('asks for a name unless told otherwise', async () => {
    show(ModalInput)
    expect(mounted.find('[role=dialog]').text()).toMatch(/^名字\s*名字\s*取消\s*确认$/)
    expect(input().attributes('placeholder')).toBe('请输入信息内容')
    await tap('确认')
    await tap('取消')
    expect(mounted.emitted('submit')).toEqual([[{ type: 'modal', value: '' }]])
    expect(mounted.emitted('cancel')).toHaveLength(1)
  })

  it('starts with the given text, follows its changes and submits what was typed', async () => {
    show(ModalInput, { cause: 'rename', inputValue: '小雨' })
    expect(input().element.value).toBe('小雨')
    await input().setValue('小安')
    await mounted.find('form').trigger('submit')
    await mounted.setProps({ inputValue: '林老师' })
    expect(input().element.value).toBe('林老师')
    await tap('确认')
    expect(mounted.emitted('submit')).toEqual([
      [{ type: 'rename', value: '小安' }],
      [{ type: 'rename', value: '林老师' }],
    ])
  })
})

describe('FillUserInfo', () => {
  const user = { userId: 'u1', personInfo: { name: '小雨', gender: '女' } }
  const sent: RequestOptions[] = []
  let answer: (data: object) => void
  let replies: ((options: RequestOptions) => object) | undefined
  const toast = vi.fn()
  beforeEach(() => {
    sent.length = 0
    replies = undefined
    setActivePinia(createPinia())
    useAppStore().set_showPersonDialog(true)
    const request = (options: RequestOptions) => {
      sent.push(options)
      return new Promise<{ status: number; data: object }>((resolve) => {
        answer = (data) => resolve({ status: 200, data })
        if (replies) answer(replies(options))
      })
    }
    fakePhone({ request, dialogs: { takeBack, toast } })
  })
  const isOver = () => storage.get('hasPersonDialogFlag') === 'true' && !useAppStore().showPersonDialog

  it.each([
    [false, /姓名.*乐团\/琴行.*老师.*学习的乐器.*所在城市.*学龄/s, '请输入老师的名称'],
    [true, /姓名.*乐团\/琴行.*推荐人.*教授乐器或科目.*所在城市.*教龄/s, '请输入推荐人名称'],
  ])('speaks to teachers (%s) in their words', (isTeacher, labels, placeholder) => {
    show(FillUserInfo, { isTeacher, fillUserDetail: user })
    expect(mounted.find('[role=dialog]').text()).toMatch(labels)
    const fields = mounted.findAll('input')
    expect(fields.map((field) => field.element.value)).toEqual(['小雨', '', '', '', '', ''])
    expect(fields[2]!.attributes('placeholder')).toBe(placeholder)
  })

  it('stays until it is answered or declined', async () => {
    show(FillUserInfo, { fillUserDetail: user })
    await mounted.find('.van-overlay').trigger('click')
    pressBack!()
    expect([mounted.emitted('cancel'), isOver()]).toEqual([undefined, false])
    await tap('取消')
    expect([mounted.emitted('cancel'), isOver(), sent]).toEqual([[[]], true, []])
  })

  it('sends the answers once, with what it does not ask for, and keeps them when that fails', async () => {
    show(FillUserInfo, { fillUserDetail: user })
    await mounted.findAll('input')[2]!.setValue('林老师')
    await tap('确认')
    await tap('确认')
    expect(sent).toHaveLength(1)
    answer({ code: 1, error: 'busy' })
    await expect.poll(() => toast).toHaveBeenCalledWith('网络错误请重试')
    expect([isOver(), mounted.emitted('cancel')]).toEqual([false, undefined])
    await vi.advanceTimersByTimeAsync(300)

    const row = { objectId: 'told', createdAt: '', updatedAt: 'now' }
    const isMade = () => sent.some(({ method }) => method === 'POST')
    replies = ({ method }) => (method === 'GET' ? { results: isMade() ? [row] : [] } : row)
    await tap('确认')
    await expect.poll(() => mounted.emitted('cancel')).toHaveLength(1)
    const told = sent.find(({ method }) => method === 'POST')!
    expect(told.data).toMatchObject({ name: '小雨', gender: '女', reference: '林老师', city: '' })
    expect(isOver()).toBe(true)
  })
})

describe('ActionSheetModel', () => {
  const rows = { ActionSheetList: ['拍照', '相册', '录音'] }

  it('tells which row was tapped, from 0', async () => {
    show(ActionSheetModel, rows)
    expect(mounted.findAll('button').map((row) => row.text())).toEqual(['拍照', '相册', '录音', '取消'])
    expect(mounted.find('h2').exists()).toBe(false)
    await tap('录音')
    expect(mounted.emitted('ActionSheetTap')).toEqual([[2]])
  })

  it('is cancelled by its last row, a tap beside it and the back key', async () => {
    show(ActionSheetModel, { ...rows, tittle: '选择来源' })
    expect(mounted.find('h2').text()).toBe('选择来源')
    await tap('取消')
    await tapBeside()
    pressBack!()
    expect(mounted.emitted('ActionSheetCancel')).toHaveLength(3)
  })

  it('can be left when it is a page of its own', async () => {
    const back = vi.fn()
    fakePhone({ pages: { back }, onLoad: (run) => run({}) })
    show(ActionSheetModel)
    await tap('取消')
    expect(back).toHaveBeenCalled()
  })
})
