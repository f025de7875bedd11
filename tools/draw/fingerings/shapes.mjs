// What the fingering pictures of all instruments are made of.
import { C, el, g, line } from '../kit.mjs'

export const EDGE = C.silverDark
const BODY = C.ground

const GLYPHS = {
  1: 'M2 4L6 1V15',
  2: 'M1 4.5C1 -.5 9 -.5 9 4.5C9 8 1 12 1 15H9',
  3: 'M1.2 3C3 0 9 0 9 4.2C9 7.5 5 7.6 4 7.6C5 7.6 9.3 7.8 9.3 11.3C9.3 16 2.5 16 .8 12.6',
  4: 'M7 15V1L.8 11H9.6',
  5: 'M8.5 1H2.5L1.6 7.2C3 6 9.2 5.2 9.2 10.4C9.2 16 2.4 16 .8 12.8',
  6: 'M8 1C3 3 1 7 1 10.5C1 16.5 9 16.5 9 10.7C9 5.5 2 5.5 1.2 10',
  7: 'M1 1H9L4 15',
  F: 'M9 1H2V15M2 8H7.5',
  Bb: 'M-2 1V15H1.5C6.5 15 6.5 8 1.5 8H-2M1.5 8C5.5 8 5.5 1 1.5 1H-2M9 -2V9C12 8 14 5.5 13 4.2C12 3 10 3.6 9 5',
}
/** Drawn, not set in type: the pictures look the same on every machine that makes them. */
const glyph = (name, x, y, height) => {
  const k = height / 16
  return g(`translate(${x - 5 * k} ${y - 8 * k}) scale(${k})`, line(GLYPHS[name], C.ink, 2.1))
}

/**
 * A key is [x, y, width, height, angle, label], given by its middle; as wide as high it is round. `half` covers only
 * one side of a hole, `k` is the scale at which it will be seen.
 */
export function key([x, y, w, h = w, angle = 0, label], { on = false, half = false, k = 1 } = {}) {
  const edge = (on ? 4 : 3) / Math.sqrt(k)
  const pill = (fill, stroke) =>
    el('rect', { x: x - w / 2, y: y - h / 2, width: w, height: h, rx: Math.min(w, h) / 2, fill, ...stroke })
  const r = w / 2
  const fill = half
    ? pill(C.paper) + el('path', { d: `M${x} ${y - r}A${r} ${r} 0 0 0 ${x} ${y + r}Z`, fill: C.sky })
    : pill(on ? C.sky : C.paper)
  const drawn = fill + pill('none', { stroke: C.ink, strokeWidth: edge })
  return (
    (angle ? g(`rotate(${angle} ${x} ${y})`, drawn) : drawn) + (label ? glyph(label, x, y, Math.min(w, h) / 2) : '')
  )
}

/** The instrument behind its keys: there to tell up from down, and pale so that the keys stand out. */
export const body = (d) => el('path', { d, fill: BODY, stroke: EDGE, strokeWidth: 3 })
export const tube = (d, width) => line(d, EDGE, width + 6) + line(d, BODY, width)

export const picture = ([width, height], inner) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${width} ${height}" stroke-linecap="round" stroke-linejoin="round">${inner}</svg>`
