import { expect, type Page } from '@playwright/test'

/** A picture that the phone makes: its size, and where it is dark. */
export async function readPicture(page: Page, path: string) {
  const read = () =>
    page.evaluate(async (path) => {
      const { phone } = window.phoneHost!.connect(window)
      const file = await phone.files.readBytes(path).catch(() => undefined)
      if (!file) return
      const picture = await createImageBitmap(new Blob([file]))
      const context = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!
      context.drawImage(picture, 0, 0)
      const { width, height, data } = context.getImageData(0, 0, picture.width, picture.height)
      // a text of millions of signs comes over at once, a list of them takes a busy machine half a minute
      const dark = Uint8Array.from({ length: width * height }, (_, i) => (data[4 * i]! < 128 ? 49 : 48))
      return { width, height, dark: new TextDecoder().decode(dark) }
    }, path)
  let picture: Awaited<ReturnType<typeof read>>
  await expect.poll(async () => Boolean((picture = await read()))).toBe(true)
  const { width, height, dark } = picture!
  return { width, height, isDark: (x: number, y: number) => dark[Math.floor(y) * width + Math.floor(x)] === '1' }
}

/** White modules on every side, as the app draws them. */
const MARGIN = 2

/**
 * Reads a QR code of up to 37 modules, level L, whose text is plain bytes. `isDark` looks at a point of the square that
 * the code fills with its margin.
 */
export function readQrCode(isDark: (x: number, y: number) => boolean, side: number): string {
  for (let size = 21; size <= 37; size += 4) {
    const step = side / (size + 2 * MARGIN)
    const module = (x: number, y: number) => isDark((x + MARGIN + 0.5) * step, (y + MARGIN + 0.5) * step)
    const timing = Array.from({ length: size - 16 }, (_, i) => module(8 + i, 6))
    if (timing.every((dark, i) => dark === (i % 2 === 0))) return read(module, size)
  }
  throw new Error('no code found')
}

const MASKS: ((x: number, y: number) => boolean)[] = [
  (x, y) => (x + y) % 2 === 0,
  (_x, y) => y % 2 === 0,
  (x) => x % 3 === 0,
  (x, y) => (x + y) % 3 === 0,
  (x, y) => (Math.floor(y / 2) + Math.floor(x / 3)) % 2 === 0,
  (x, y) => ((x * y) % 2) + ((x * y) % 3) === 0,
  (x, y) => (((x * y) % 2) + ((x * y) % 3)) % 2 === 0,
  (x, y) => (((x + y) % 2) + ((x * y) % 3)) % 2 === 0,
]

function read(module: (x: number, y: number) => boolean, size: number): string {
  // bits 2 to 4 of the format, which is stored with 10101 over them
  const number = (bits: boolean[]) => bits.reduce((sum, bit) => 2 * sum + Number(bit), 0)
  const mask = MASKS[number([2, 3, 4].map((x) => module(x, 8))) ^ 0b101]!
  const isData = (x: number, y: number) => {
    const isFinder = (x < 9 && y < 9) || (x < 9 && y >= size - 8) || (x >= size - 8 && y < 9)
    const isAlignment = size > 21 && Math.abs(x - (size - 7)) < 3 && Math.abs(y - (size - 7)) < 3
    return !isFinder && !isAlignment && x !== 6 && y !== 6
  }
  const bits: boolean[] = []
  let goesUp = true
  for (let right = size - 1; right > 0; right -= 2, goesUp = !goesUp) {
    if (right === 6) right--
    for (let i = 0; i < size; i++) {
      const y = goesUp ? size - 1 - i : i
      for (const x of [right, right - 1]) if (isData(x, y)) bits.push(module(x, y) !== mask(x, y))
    }
  }
  const length = number(bits.slice(4, 12))
  return Array.from({ length }, (_, i) => String.fromCharCode(number(bits.slice(12 + 8 * i, 20 + 8 * i)))).join('')
}
