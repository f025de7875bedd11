import { C, line } from '../kit.mjs'
import { body, key, picture, tube } from './shapes.mjs'

const VALVES = { k1: '', k2: '1', k3: '2', k4: '12', k5: '13', k6: '23', k7: '123' }

/** Three valves in a row, seen from above. */
function valves(size, behind, place) {
  const keys = [1, 2, 3].map(place)
  const pressed = ([, valves]) => [...valves].map((valve) => key(keys[valve - 1], { on: true })).join('')
  return {
    size,
    bases: { '': picture(size, behind + keys.map((place) => key(place)).join('')) },
    fingerings: Object.fromEntries(Object.entries(VALVES).map((entry) => [entry[0], picture(size, pressed(entry))])),
  }
}

const trumpet = valves(
  [616, 200],
  tube('M40 62H420C500 62 500 150 420 150H170C96 150 96 62 170 62', 16) +
    body('M14 48H28L40 54V70L28 76H14Z') +
    body('M440 54C530 54 566 40 596 12V112C566 84 530 70 440 70Z'),
  (n) => [170 + n * 64 + (n - 2) * 26, 104, 84, 84, 0, n],
)
const upright = (behind) => valves([240, 400], behind, (n) => [120 + (n - 2) * 76, 226, 68, 68, 0, n])
const euphonium = upright(
  tube('M120 90V300C120 392 206 392 206 300V170C206 120 166 130 166 170V300C166 340 60 350 40 290V156L22 144', 18) +
    body('M62 10H178C150 34 134 60 132 110H108C106 60 90 34 62 10Z'),
)
const tuba = upright(
  tube('M120 100V290C120 380 212 390 212 300V176C212 136 166 136 166 176V310C166 350 44 350 36 290V172L22 162', 26) +
    body('M20 8H220C170 30 142 60 138 120H102C98 60 70 30 20 8Z'),
)

// --- trombone: the hand takes the slide through seven positions; with the valve for the pictures k
const SLIDE = [770, 200]
const position = (n) => [76 + n * 50, 170, 44, 44, 0, n]
const trigger = [48, 170, 76, 44, 0, 'F']
const slide = (n) => {
  const hand = position(n)[0]
  const end = hand + 300
  const outer = `M${hand - 10} 90H${end}C${end + 26} 90 ${end + 26} 126 ${end} 126H${hand - 10}`
  const grip = `M${hand + 6} 90V126`
  return [outer, grip].map((d) => line(d, C.ink, 18) + line(d, C.sky, 10)).join('')
}
const trombone = {
  size: SLIDE,
  bases: {
    '': picture(
      SLIDE,
      tube('M260 42H60C12 42 12 126 60 126H436M96 90H436', 7) +
        body('M220 36C320 36 360 28 392 6V78C360 56 320 48 220 48Z') +
        [1, 2, 3, 4, 5, 6, 7].map((n) => key(position(n))).join('') +
        key(trigger),
    ),
  },
  fingerings: Object.fromEntries([
    ...[1, 2, 3, 4, 5, 6, 7].map((n) => [`h${n}`, picture(SLIDE, slide(n) + key(position(n), { on: true }))]),
    ...[1, 2, 3, 4, 5, 7].map((n) => [
      `k${n}`,
      picture(SLIDE, slide(n) + key(position(n), { on: true }) + key(trigger, { on: true })),
    ]),
  ]),
}

// --- double horn: the F side on the left; on the right the B flat side, for which the thumb is down
const HORN = [766, 200]
const side = (x, label) => [[x, 132, 92, 60, 0, label], ...[1, 2, 3].map((n) => [x + 12 + n * 80, 84, 72, 72, 0, n])]
const rail = (x) => tube(`M${x} 132V112C${x} 84 ${x + 10} 84 ${x + 30} 84H${x + 250}`, 14)
const [inF, inBb] = [side(62, 'F'), side(454, 'Bb')]
const HORN_VALVES = `k1 / k2 /1 k3 /2 k4 /12 k5 /13 k6 1/ k8 1/1 k9 1/12 k10 2/1 k11 2/2 k12 2/12 k13 2/23 k14 2/123
k15 12/12 k16 12/23 k17 23/23`
const horn = {
  size: HORN,
  bases: { '': picture(HORN, [62, 454].map(rail).join('') + [...inF, ...inBb].map((place) => key(place)).join('')) },
  fingerings: Object.fromEntries(
    [...HORN_VALVES.matchAll(/(k\d+) (\d*)\/(\d*)/g)].map(([, name, f, bb]) => [
      name,
      picture(
        HORN,
        [...[...f].map((valve) => inF[valve]), inBb[0], ...[...bb].map((valve) => inBb[valve])]
          .map((place) => key(place, { on: true }))
          .join(''),
      ),
    ]),
  ),
}

export const brass = { Euphonium: euphonium, Horn: horn, Trombone: trombone, Trumpet: trumpet, Tuba: tuba }
