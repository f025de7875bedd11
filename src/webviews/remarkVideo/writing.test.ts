/*
 * Checks which moments get written into the text when a film is played, paused, dragged or ended.
 * The fake film changes its state at once but puts its events into `told`, and `hear` delivers
 * them later, so a test can act in the gap between the two. `playTo` starts the film, delivers its
 * event and then sets the time.
 */
import { beforeEach, expect, it } from 'vitest'
import { useWriting } from './writing'

let film: { currentTime: number; paused: boolean; play(): Promise<void>; pause(): void }
let told: (() => void)[]
let writing: ReturnType<typeof useWriting>

beforeEach(() => {
  told = []
  // like a browser's, it tells what happened a moment later
  film = {
    currentTime: 0,
    paused: true,
    async play() {
      // Only a real change of state is told, so playing a film that already plays brings no event.
      if (film.paused) told.push(() => writing.heard.play())
      film.paused = false
    },
    pause() {
      if (!film.paused) told.push(() => writing.heard.pause())
      film.paused = true
    },
  }
  writing = useWriting(() => film)
})
/**
 * The list is emptied before the events run, so what they cause in turn waits for the next `hear`.
 */
const hear = () => told.splice(0).forEach((event) => event())
function playTo(seconds: number) {
  void film.play()
  hear()
  film.currentTime = seconds
}

it.each<[string, () => void]>([
  ['the player', () => film.pause()],
  ['the button', () => writing.toggle()],
  ['the text area, twice', () => (writing.pause(), writing.pause())],
])('a pause by %s stamps once', (_who, pause) => {
  playTo(75.4)
  pause()
  // The film's own event arrives only now. It finds the writing already paused, sets `remarkTime`
  // and adds no second stamp.
  hear()
  expect([writing.text.value, writing.remarkTime.value]).toEqual(['01′15″:', 75.4])
  writing.write('x')
  playTo(80)
  pause()
  hear()
  expect(writing.text.value).toBe('01′15″:x\n01′20″:')
})

it('stamps once when the button is tapped twice, before the player has told anything', () => {
  writing.toggle()
  writing.toggle()
  // The late play event finds the film paused again and is ignored; otherwise `isPlaying` would
  // turn true once more.
  hear()
  expect([writing.text.value, writing.isPlaying.value]).toEqual(['00′00″:', false])
})

it('a film that is dragged while it stands still stamps the moment that is seen', () => {
  function drag(seconds: number) {
    film.currentTime = seconds
    writing.heard.seeked()
  }
  drag(0.001) // by itself, when it is loaded
  expect(writing.text.value).toBe('')
  playTo(12)
  film.pause()
  hear()
  writing.write('x')
  // 30 adds a line `00′30″:`. Nothing is written after it, so 20.2 replaces it with `00′20″:`.
  // 20.4 gives the same stamp and changes nothing, so `remarkTime` stays 20.2.
  for (const seconds of [30, 20.2, 20.4]) drag(seconds)
  expect([writing.text.value, writing.remarkTime.value]).toEqual(['00′12″:x\n00′20″:', 20.2])
  playTo(25)
  drag(40)
  expect(writing.text.value).toBe('00′12″:x\n00′20″:')
})

it('a film that ends leaves a new line', () => {
  playTo(9)
  film.pause()
  told.push(() => writing.heard.ended())
  hear()
  expect([writing.text.value, writing.remarkTime.value]).toEqual(['00′09″:\n', 0])
  // The text already ends with a line break, so the next stamp adds none of its own.
  playTo(3)
  film.pause()
  hear()
  expect(writing.text.value).toBe('00′09″:\n00′03″:')
})
