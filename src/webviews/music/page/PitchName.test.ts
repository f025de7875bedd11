// @vitest-environment happy-dom
import { mount } from '@vue/test-utils'
import { expect, it } from 'vitest'
import PitchName from './PitchName.vue'

// The octave is the half tone divided by 12, rounded down, less one: 60 and 70 both give 4.
it.each([
  [60, '', 'C4'],
  [70, '♭', 'B♭4'],
  [70, '♯', 'A♯4'],
  // heard
  [70, undefined, 'A♯4'],
  [0, '', '-'],
])('names %i, written with "%s", %s', (halfTone, sign, name) => {
  expect(mount(PitchName, { props: { halfTone, sign } }).text()).toBe(name)
})
