// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { afterEach, expect, it, vi } from 'vitest'
import { reactive } from 'vue'
import { CheckInCard, type CheckIn } from '@/components/checkIns'
import { fakePhone } from '@/phone/fake'
import RemarkEditor from './RemarkEditor.vue'

afterEach(() => void vi.useRealTimers())

it('a remark is stored with its voice notes, and the check-in shows it at once', async () => {
  vi.useFakeTimers()
  setActivePinia(createPinia())
  const stored = vi.fn()
  let onBack = () => false
  fakePhone({
    dialogs: { modal: async () => 'confirm', toast() {} },
    pages: { back: async () => {} },
    view: { onBack() {} },
    onBackPress: (run) => void (onBack = run),
    media: {
      async record() {
        let stop = () => {}
        const finished = new Promise<{ path: string; seconds: number }>(
          (resolve) => (stop = () => resolve({ path: '_temp/note.mp3', seconds: 0 })),
        )
        return { stop, finished }
      },
    },
    upload: () => ({ finished: Promise.resolve({ status: 200, text: '' }), abort() {} }),
    async request({ method, data }) {
      if (method === 'PUT') stored(data)
      return { status: 200, data: { host: 'https://store.example', startsWith: '', updatedAt: 'now' } }
    },
  })
  const answer = reactive<CheckIn>({ objectId: 'answer', video: { url: 'film.mp4' } })
  const page = mount(RemarkEditor, { props: { answer } })
  const tap = async (name: string) => {
    const button = page.findAll('button').find((one) => [one.text(), one.attributes('aria-label')].includes(name))
    await button!.trigger('click')
    await vi.advanceTimersByTimeAsync(3000)
  }
  await tap('语音点评')
  expect(onBack()).toBe(false)
  await tap('录音')
  await tap('暂停录音')
  expect(onBack()).toBe(true)
  await tap('发送点评')

  const [said] = answer.comment!
  expect(stored).toHaveBeenCalledWith({ comment: { __op: 'AddUnique', objects: [said] } })
  const card = mount(CheckInCard, { props: { entry: answer, attached: {} } })
  expect(card.get('.voice-clip').attributes('aria-label')).toBe('语音 3″')
})

it('what is said after a paused film was dragged belongs to the second that is seen', async () => {
  setActivePinia(createPinia())
  fakePhone({})
  const page = mount(RemarkEditor, { props: { answer: { video: { url: 'film.mp4' } } } })
  const film = page.get('video')
  const at = (currentTime: number) =>
    Object.defineProperty(film.element, 'currentTime', { value: currentTime, configurable: true })
  at(12)
  await film.trigger('pause')
  at(20.6)
  await film.trigger('seeked')
  await page.get('textarea').setValue('很好')
  expect(page.get('.entry').text()).toBe("00'20''很好")
})
