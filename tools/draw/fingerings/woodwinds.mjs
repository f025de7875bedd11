// Keys are seen from the front of the instrument. 1 to 3 are the fingers of the left hand, 4 to 6 those of the right
// one, T is the left thumb. "~1" covers half a hole. Fingerings of one note stand between slashes, the usual one first.
import { C, g, line } from '../kit.mjs'
import { body, key, picture, tube } from './shapes.mjs'

const column = (ys, size, x = 0) => Object.fromEntries(ys.map((y, i) => [i + 1, [x, y, size]]))

const clarinet = {
  size: [184, 400],
  body: body('M-9 4H9L13 40H17V352C17 372 24 384 34 394H-34C-24 384 -17 372 -17 352V40H-13Z'),
  reach: [-58, 58],
  keys: {
    ...column([82, 116, 150, 232, 266, 300], 27),
    T: [-38, 84, 26],
    R: [-38, 52, 14, 28],
    A: [0, 48, 14, 26],
    G: [26, 58, 14, 28, 20],
    sliver: [25, 133, 10, 24],
    // side keys from below
    S1: [-34, 212, 12, 26],
    S2: [-49, 205, 12, 26],
    S3: [-34, 180, 12, 26],
    S4: [-49, 173, 12, 26],
    b: [25, 283, 10, 24],
    // little finger of the left hand
    C: [38, 166, 30, 13],
    Lcis: [38, 184, 30, 13],
    Le: [30, 204, 14, 22],
    Lf: [47, 204, 14, 22],
    // and of the right one
    Rcis: [-38, 318, 17, 19],
    Ras: [-18, 324, 17, 19],
    Re: [-38, 341, 17, 19],
    Rf: [-18, 347, 17, 19],
  },
  lowest: `T 123 456 Le / T 123 456 Re / T 123 456 Le Re
T 123 456 Rf / T 123 456 Lf
T 123 456 Rcis / T 123 456 Lcis / T 123 456 Lcis Rcis
T 123 456
T 123 456 Ras
T 123 45
T 123 4
T 123 5 / T 123 4 b
T 123
T 123 C
T 12
T 12 S1 / T 1 4 / T 12 sliver
T 1
T
1 / T S1 S2
-
G
A
A R
R T 123 456 Le / R T 123 456 Re / R T 123 456 Le Re
R T 123 456 Rf / R T 123 456 Lf
R T 123 456 Rcis / R T 123 456 Lcis / R T 123 456 Lcis Rcis
R T 123 456
R T 123 456 Ras
R T 123 45
R T 123 4
R T 123 5 / R T 123 4 b
R T 123
R T 123 C
R T 12
R T 12 S1 / R T 1 4 / R T 12 sliver
R T 1
R T
R T 23 45
R T 23 4 Ras`,
}

const saxophone = {
  size: [236, 400],
  body:
    tube('M-24 18C-8 10 0 18 0 36V60', 14) +
    body('M-12 56H12L20 330C20 352 44 352 46 330L50 268C52 250 62 244 76 238V330C72 396 -20 410 -20 330Z'),
  reach: [-58, 80],
  keys: {
    1: [0, 84, 29],
    bis: [0, 107, 13],
    2: [0, 130, 29],
    3: [0, 163, 29],
    4: [0, 238, 29],
    5: [0, 271, 29],
    6: [0, 304, 29],
    O: [-38, 84, 16, 32],
    X: [0, 58, 22, 13],
    // palm keys
    D: [32, 92, 13, 28, -16],
    Es: [49, 108, 13, 28, -16],
    F: [34, 128, 13, 28, -16],
    // side keys
    sE: [-38, 150, 13, 28],
    sC: [-38, 184, 13, 28],
    sB: [-38, 218, 13, 28],
    fis: [-27, 288, 11, 24],
    // little finger of the left hand
    G: [45, 168, 38, 14],
    Cis: [35, 187, 18, 16],
    B: [55, 187, 18, 16],
    Bes: [45, 206, 38, 14],
    // and of the right one
    Dis: [-36, 322, 32, 14],
    C: [-36, 341, 32, 14],
  },
  lowest: `123 456 C Bes
123 456 C B
123 456 C
123 456 C Cis
123 456
123 456 Dis
123 45
123 4
123 5 / 123 4 fis
123
123 G
12
12 sB / 1 bis / 1 4
1
2 / 1 sC
-
O 123 456
O 123 456 Dis
O 123 45
O 123 4
O 123 5 / O 123 4 fis
O 123
O 123 G
O 12
O 12 sB / O 1 bis / O 1 4
O 1
O 2 / O 1 sC
O
O D
O D Es
O D Es sE
O D Es F sE / O X 2`,
}

const oboe = {
  size: [142, 400],
  body: tube('M0 10V36', 5) + body('M-9 34H9L17 60V350C17 366 22 380 32 394H-32C-22 380 -17 366 -17 350V60Z'),
  reach: [-60, 60],
  keys: {
    ...column([84, 118, 152, 236, 270, 304], 28),
    O1: [-38, 84, 16, 32],
    O2: [36, 76, 14, 32],
    G: [38, 164, 32, 14],
    B: [29, 184, 15, 20],
    Bes: [47, 184, 15, 20],
    F: [-28, 287, 13, 24],
    C: [-46, 341, 17, 20],
    Cis: [-46, 317, 17, 20],
    Dis: [-27, 329, 17, 24],
  },
  lowest: `123 Bes 456 C
123 B 456 C
123 456 C
123 456 Cis
123 456
123 456 Dis
123 45
123 45 F
123 4
123
123 G
12
12 4
1
1 4
~1 23 456 Cis
~1 23 456
~1 23 456 Dis
O1 123 45
O1 123 45 F
O1 123 4
O1 123
O1 123 G
O2 12
O2 12 4
O2 1
O2 1 4`,
}

const bassoon = {
  size: [212, 400],
  // the fingers' side of the instrument on the right, the thumbs' side on the left
  body:
    tube('M84 40C84 18 62 10 48 26V60', 5) +
    body('M30 58H62L66 372C66 388 26 388 26 372Z') +
    body('M-64 10H-28L-24 372C-24 388 -68 388 -68 372Z'),
  reach: [-90, 90],
  keys: {
    ...column([84, 118, 152, 240, 274, 308], 28, 46),
    // little finger of the left hand
    Dis: [82, 166, 17, 26],
    Cis: [82, 196, 17, 26],
    // and of the right one
    F: [34, 346, 20, 26],
    Fis: [57, 346, 18, 26],
    As: [81, 334, 20, 26],
    // left thumb
    bes: [-46, 40, 34, 15],
    b: [-46, 61, 34, 15],
    c: [-46, 82, 34, 15],
    d: [-46, 103, 34, 15],
    cis: [-58, 130, 16, 24],
    W: [-34, 138, 16, 38],
    // right thumb
    Bes: [-46, 244, 20],
    E: [-46, 278, 32],
    fis: [-46, 313, 34, 16],
  },
  lowest: `bes b c d 123 E 456 F
b c d 123 E 456 F
c d 123 E 456 F
c d 123 Cis E 456 F
d 123 E 456 F
d 123 Dis E 456 F
W 123 E 456 F
W 123 456 F
W 123 fis 456 F
W 123 456
W 123 456 As
W 123 45
W 123 Bes 45
W 123 4
W 123
W cis 123
W 12
W 13
W 1
W
W ~1 23 fis 456 F
W ~1 23 456
W ~1 23 456 As
123 45
123 Bes 45
123 4
123
cis 123
12
12 456
13 Dis 45 F
13 Dis 4 F
23 Dis 4 F
23 Dis F`,
}

const flute = {
  size: [900, 200],
  body:
    body('M24 76H868V124H24C14 124 14 76 24 76Z') +
    body('M92 66H176C192 66 192 134 176 134H92C76 134 76 66 92 66Z') +
    line('M226 74V126M736 74V126', C.silverDark, 4),
  at: [0, 0],
  keys: {
    1: [292, 100, 56],
    2: [372, 100, 56],
    3: [436, 100, 56],
    4: [564, 100, 56],
    5: [628, 100, 56],
    6: [692, 100, 56],
    T: [316, 164, 78, 36],
    G: [498, 50, 62, 30],
    Dis: [770, 154, 56, 34],
    Cis: [826, 154, 44, 34],
    C: [872, 154, 40, 34],
  },
  lowest: `T 123 456 C
T 123 456 Cis
T 123 456
T 123 456 Dis
T 123 45 Dis
T 123 4 Dis
T 123 6 Dis
T 123 Dis
T 123 G Dis
T 12 Dis
T 1 4 Dis
T 1 Dis
1 Dis
Dis
T 23 456
T 23 456 Dis
T 123 45 Dis
T 123 4 Dis
T 123 6 Dis
T 123 Dis






T 23 Dis
T 123 G 456 Dis
T 12 45 Dis
T 13 4 Dis`,
}

/** "~1 23 C" → ["~1", "2", "3", "C"] */
const keysOf = (text) => text.split(' ').flatMap((part) => (/^\d+$/.test(part) ? [...part] : [part]))

/** Where the fingerings of a note stand: one in the middle; others small to its right. */
function places({ size: [width, height], at, reach }, count) {
  if (at) return [[...at, 1]]
  const [left, right] = reach
  if (count === 1) return [[(width - left - right) / 2, 0, 1]]
  const k = Math.min(count === 2 ? 0.7 : 0.5, (width - (right - left) - 8) / (right - left))
  const x = width - right * k
  const others = count === 2 ? [(height * (1 - k)) / 2] : [0, height * (1 - k)]
  return [[-left, 0, 1], ...others.map((y) => [x, y, k])]
}

function draw(instrument) {
  const { size, body, keys, lowest } = instrument
  const lay = (count, inner) =>
    picture(
      size,
      places(instrument, count)
        .map(([x, y, k], i) => g(`translate(${x} ${y}) scale(${k})`, inner(i, k)))
        .join(''),
    )
  const base = (count) =>
    lay(
      count,
      (_, k) =>
        body +
        Object.values(keys)
          .map((place) => key(place, { k }))
          .join(''),
    )
  const pressed = (text, k) =>
    keysOf(text)
      .filter((name) => name !== '-')
      .map((name) => key(keys[name.replace('~', '')], { on: true, half: name[0] === '~', k }))
      .join('')
  const fingerings = lowest.split('\n').flatMap((line, i) => {
    const ways = line.split(' / ')
    return line ? [[`k${i + 1}`, lay(ways.length, (way, k) => pressed(ways[way], k))]] : []
  })
  return { size, base, fingerings: Object.fromEntries(fingerings) }
}

const plain = ({ size, base, fingerings }) => ({ size, bases: { '': base(1) }, fingerings })
/** A base for each number of fingerings that a note may have. */
const numbered = ({ size, base, fingerings }) => ({
  size,
  bases: { '': base(1), 1: base(1), 2: base(2), 3: base(3) },
  fingerings,
})

export const woodwinds = {
  Bassoon: plain(draw(bassoon)),
  Clarinet: numbered(draw(clarinet)),
  Flute: plain(draw(flute)),
  Oboe: plain(draw(oboe)),
  Saxophone: numbered(draw(saxophone)),
  TenorSaxophone: numbered(draw(saxophone)),
}
