// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import { theory } from '../../shared/store'
import MenuTabs from './MenuTabs.vue'

it.each([
  [2, '模拟真题'],
  // only the other home screen has it
  [6, '专项训练'],
])('tab %i: %s is chosen and shows', (id, shown) => {
  theory.menuTypeIdx = id
  const tabs = [
    { id: 1, title: '专项训练', tab: () => '专项训练' },
    { id: 2, title: '模拟真题', tab: () => '模拟真题' },
  ]
  const page = mount(MenuTabs, { props: { tabs } })
  expect(page.get('[aria-selected=true]').text()).toBe(shown)
  expect(page.get('nav').element.nextSibling?.textContent).toBe(shown)
})
