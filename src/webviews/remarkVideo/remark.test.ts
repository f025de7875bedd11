// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { storage } from '@/phone'
import { fakePhone } from '@/phone/fake'
import RemarkPage from './RemarkPage.vue'

afterEach(() => void vi.useRealTimers())

// Goes the teacher's whole way through the mounted page: write a text, record a clip, send both.
// The phone is faked below the page, so the clip's and the upload's own code run as well.
it('a remark is stored with its voice clip, and asks before it is lost', async () => {
  vi.useFakeTimers()
  const stored = vi.fn()
  const post = vi.fn()
  // The handler that the page last gave to `onBack`. It is absent as long as there is nothing to
  // lose.
  let ask: (() => void) | undefined
  fakePhone({
    dialogs: { modal: async () => 'confirm', toast() {} },
    pages: { back: async () => {} },
    view: { onBack: (run) => void (ask = run), post },
    plugins: { create: async () => new Proxy({}, { get: (_, name) => name !== 'then' && (async () => {}) }) as never },
    files: { root: async () => ({ fullPath: '/_downloads/' }) as never },
    upload: () => ({ finished: Promise.resolve({ status: 200, text: '' }), abort() {} }),
    async request({ method, data }) {
      if (method === 'PUT') stored(data)
      // One reply serves every request, so it carries the film, the row's `updatedAt` and the
      // fields for the upload together.
      const row = { video: { url: 'film.mp4' }, updatedAt: 'now' }
      return { status: 200, data: { ...row, host: 'https://store.example', startsWith: '' } }
    },
  })
  storage.set('USERINFO', { objectId: 'teacher', nickName: '林老师' } as never)
  const page = mount(RemarkPage, { props: { answerId: 'answer' } })
  const tap = async (name: string) => {
    // A button that shows only an icon is found by its label.
    const button = page.findAll('button').find((one) => [one.text(), one.attributes('aria-label')].includes(name))
    await button!.trigger('click')
    // Time passes after each tap, not before it. The clip therefore runs for three seconds between
    // the tap that records and the one that pauses, which gives `time: 3` below.
    await vi.advanceTimersByTimeAsync(3000)
  }
  expect(ask).toBeUndefined()
  await page.find('textarea').setValue('很好')
  expect(ask).toBeDefined()
  await tap('语音点评')
  await tap('录音')
  await tap('暂停录音')
  await tap('发送点评')

  const value = { text: [], audio: { url: expect.stringContaining('.mp3'), time: 3 }, totalComment: '很好' }
  expect(stored).toHaveBeenCalledWith({
    comment: { __op: 'AddUnique', objects: [expect.objectContaining({ type: 'hybrid-for-video', value })] },
  })
  expect(post).toHaveBeenCalledWith('sent')
})
