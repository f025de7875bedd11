import { existsSync } from 'node:fs'
import { expect, it } from 'vitest'
import { musicTotal } from '@/data/catalogue'
import table from './presets.json'
import { presetOf, zoneFor } from './presets'

it('has sounds for every instrument and every click', () => {
  const instruments = musicTotal.map(({ engName }) => engName)
  for (const name of [...instruments, 'FolkGuitar', 'Erhu', 'Guzheng', 'Metro', 'Metro_da', 'Metro_di'])
    expect(presetOf(name), name).toBeDefined()
  for (const name of Object.keys(table)) expect(existsSync(`public/static/sounds/${name}.flac`), name).toBe(true)
  expect(presetOf('initTone')).toBeUndefined()
})

it.each([
  ['Tuba', 40, 35],
  ['Tuba', 41, 41],
  ['Tuba', 84, 60],
  ['Tuba', 85, 0],
  ['Percussion', 26, 38],
  ['Percussion', 50, 38],
])('serves %s %d from the zone that begins at %d', (name, note, low) => {
  expect(zoneFor(presetOf(name)!, note).low).toBe(low)
})
