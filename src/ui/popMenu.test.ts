// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { nextTick } from 'vue'
import { fakePhone } from '@/phone/fake'
import PopMenu from './PopMenu.vue'

it.each(['a choice', 'the back key', 'another page'])(
  '%s closes a menu, and the page has its back key again',
  async (what) => {
    // Set as long as the menu holds the back key; giving the key back makes it undefined again.
    let pressBack: (() => void) | undefined
    let hide = () => {}
    fakePhone({
      dialogs: {
        takeBack(onBack) {
          pressBack = onBack
          return () => (pressBack = undefined)
        },
      },
      // Keeps what the menu wants done when the page is hidden, to be called below.
      onHide: (run) => void (hide = run),
    })
    const slots = { button: '<button>评论</button>', default: '<button class="choice">语音</button>' }
    // Without a teleport the popover stays within the mounted menu, where `get` can find the
    // choice.
    const menu = mount(PopMenu, { attrs: { teleport: null }, slots })
    await menu.get('button').trigger('click')
    const choice = menu.get('.choice')
    expect([choice.isVisible(), !!pressBack]).toEqual([true, true])

    if (what === 'a choice') await choice.trigger('click')
    else if (what === 'the back key') pressBack!()
    else hide()
    // The props follow the state only after Vue has rendered again.
    await nextTick()
    expect([menu.getComponent({ name: 'van-popover' }).props('show'), !!pressBack]).toEqual([false, false])
  },
)
