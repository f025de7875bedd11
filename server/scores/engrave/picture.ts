import type { Box } from '../../../src/data/score'

/** The app draws its marks for staff lines 1.71 units apart; Verovio's are 180 apart. */
const SCALE = 1.71 / 180

export interface Picture {
  width: number
  height: number
  /** By id: from the first to the last line, over all staves. */
  bars: Map<string, Box>
  /** By id: heads without their stems, and rests. */
  notes: Map<string, Box>
  svg: string
}
type ToBox = (left: number, top: number, right: number, bottom: number) => Box

const units = (value: number) => Number((value * SCALE).toFixed(3))

/** What the engraved page says about itself, and the page as the app can show it. */
export function readPicture(svg: string): Picture {
  const [width = 0, height = 0] = numbers(svg, /class="definition-scale"[^>]*viewBox="0 0 (\S+) (\S+)"/)
  const [x = 0, y = 0] = numbers(svg, /class="page-margin" transform="translate\((-?\d+), (-?\d+)\)"/)
  const toBox: ToBox = (left, top, right, bottom) => ({
    x: units(left + x),
    y: units(top + y),
    width: units(right - left),
    height: units(bottom - top),
  })
  const size = { width: units(width), height: units(height) }
  return { ...size, bars: barsIn(svg, toBox), notes: notesIn(svg, toBox), svg: clean(svg, size) }
}

const numbers = (text: string, pattern: RegExp) => pattern.exec(text)?.slice(1).map(Number) ?? []

function notesIn(svg: string, toBox: ToBox) {
  const boxes = svg.matchAll(/<g id="bbox-(n[\d-]+)"[^>]*><rect x="(\S+)" y="(\S+)" height="(\S+)" width="(\S+)"/g)
  return new Map(
    [...boxes].map(([, id, ...values]) => {
      const [x = 0, y = 0, height = 0, width = 0] = values.map(Number)
      return [id!, toBox(x, y, x + width, y + height)]
    }),
  )
}

function barsIn(svg: string, toBox: ToBox) {
  const bars = svg.split(/<g id="(m\d+)" class="measure">/).slice(1)
  return new Map(
    bars.flatMap((id, i) => {
      if (i % 2) return []
      // staff lines are the only paths that follow the box of a staff
      const staves = bars[i + 1]!.matchAll(/class="staff bounding-box">.*?<\/g>((?:<path [^>]*>)+)/g)
      const lines = [...staves].flatMap(([, paths]) => [...paths!.matchAll(/M(\S+) (\S+) L(\S+)/g)])
      const [lefts, tops, rights] = [1, 2, 3].map((part) => lines.map((line) => Number(line[part])))
      return [[id, toBox(Math.min(...lefts!), Math.min(...tops!), Math.max(...rights!), Math.max(...tops!))] as const]
    }),
  )
}

/**
 * Lines get their colour from the picture itself instead of from a style bound to its id: the app gives it another id.
 * Only the glyphs need theirs, and no class may meet the app's own.
 */
function clean(svg: string, { width, height }: { width: number; height: number }): string {
  const [, own] = /^<svg [^>]* id="([^"]+)"/.exec(svg)!
  return svg
    .replace(/<g id="bbox-[^>]*?(?:\/>|>(?:<rect[^>]*>)*<\/g>)/g, '')
    .replace(/<style.*?<\/style>|<desc>.*?<\/desc>/gs, '')
    .replace(/viewBox="[^"]*"/, `viewBox="0 0 ${width} ${height}"`)
    .replace('class="definition-scale"', 'stroke="currentColor"')
    .replaceAll('<text ', '<text stroke="none" ')
    .replaceAll(`-${own}"`, '"')
    .replace(/ id="(?!E[0-9A-F]{3}")[^"]*"| class="[^"]*"/g, '')
    .replace(/<g\/>|<g><\/g>/g, '')
}
