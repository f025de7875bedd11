// @vitest-environment happy-dom
import { flushPromises, mount } from '@vue/test-utils'
import { expect, it, vi } from 'vitest'
import { events } from '@/phone'
import { fakePhone } from '@/phone/fake'
import FilmPage from './FilmPage.vue'

it('a film that a dead line has kept away comes at a tap, or once the line is back', async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {})
  let isDead = true
  fakePhone({
    dialogs: { toast() {} },
    async request() {
      if (isDead) throw new Error('offline')
      return { status: 200, data: { video: { url: 'film.mp4' } } }
    },
  })
  // The tap needs the page that was just mounted; the event goes through the phone's own `events`
  // and ignores the argument.
  const again = [(page: ReturnType<typeof mount>) => page.get('button').trigger('click'), () => events.emit('online')]
  for (const ask of again) {
    // The round before left the line alive, and the film must fail first in both rounds.
    isDead = true
    const page = mount(FilmPage, { props: { answerId: 'answer' } })
    await flushPromises()
    expect(page.text()).toContain('视频放不了')
    isDead = false
    await ask(page)
    await flushPromises()
    // Only a part is compared, because `#t=0.001` is appended to the address.
    expect(page.get('video').attributes('src')).toContain('film.mp4')
    expect(page.find('button').exists()).toBe(false)
    page.unmount()
  }
})
