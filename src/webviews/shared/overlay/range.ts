import type { Line, LinkedScore, Measure } from '@/engine/score/model'
import { bottomOf, markUnit, notesOver } from './places'
import { vector } from './vector'

/** How far the cursor and the ends of a range reach beyond their line, in units of marks. */
export const REACH = 5.5
const BAR = 0.2
const GAP = 0.3
/** The flag fills only the middle of its square picture. */
const FLAG_INSET = 0.23

/** A bar line with a flag, where a range starts or ends. */
export function rangeEnd(score: LinkedScore, bar: Measure, end: 'start' | 'end'): SVGGElement {
  const unit = markUnit(score)
  const line = bar.currentLine
  const [top, bottom] = [line.y - REACH * unit, bottomOf(line) + REACH * unit]
  const x = end === 'start' ? bar.x : bar.x + bar.width

  const size = flagSize(score)
  const left = end === 'start' ? x - size - GAP * unit : x + GAP * unit
  const heads = notesOver(score, line, left, left + size)
  // a line begins with the number of its bar, and the flag stands below that
  const drop = x < score.straveInfo.left + unit ? 1.7 : 0.5
  const [picture, y] =
    end === 'start'
      ? ['rangeStart', Math.min(top + drop * unit, ...heads.map(({ y }) => y - GAP * unit - (1 - FLAG_INSET) * size))]
      : ['rangeEnd', Math.max(bottom - size, ...heads.map((head) => bottomOf(head) + GAP * unit - FLAG_INSET * size))]
  return vector(
    'g',
    { id: `${end}-measure` },
    vector('rect', { x, y: top, width: BAR * unit, height: bottom - top }),
    vector('image', { href: `/static/metronome/${picture}.png`, x: left, y, width: size, height: size }),
  )
}

/** How much of the picture nothing needs above its first line, as a share of its width. */
export function emptyAbove(score: LinkedScore): number {
  const line = score.lineInfo[0]!
  const top = Math.min(...[line, ...notesOver(score, line, 0, Infinity)].map(({ y }) => y))
  return Math.max(0, top - REACH * markUnit(score)) / score.pageInfo.viewBoxWidth
}

/** It also fits beside the outermost bars. */
function flagSize(score: LinkedScore) {
  const { pageInfo, straveInfo } = score
  const margin = Math.min(straveInfo.left, pageInfo.viewBoxWidth - straveInfo.right) - GAP * markUnit(score)
  return Math.min(0.036 * pageInfo.viewBoxWidth, margin)
}

/** Over whole bars, in one piece from the first line to the last. */
export function rangeShadow(score: LinkedScore, first: Measure, last: Measure): SVGPathElement {
  const { lineInfo, straveInfo } = score
  const [one, two] = lineInfo
  const gap = one && two ? two.y - bottomOf(one) : 15
  const top = ({ y }: Line) => y - 0.4 * gap
  const bottom = (line: Line) => bottomOf(line) + 0.6 * gap
  const [from, to] = [first.currentLine, last.currentLine]
  const [left, right] = [first.x, last.x + last.width]
  // not into the title
  const start = Math.max(top(from), from.y - REACH * markUnit(score))

  const d =
    from === to
      ? `M${left} ${start} H${right} V${bottom(from)} H${left} Z`
      : `M${left} ${start} H${straveInfo.right} V${top(to)} H${right} V${bottom(to)}
         H${straveInfo.left} V${bottom(from)} H${left} Z`
  return vector('path', { d })
}
