import type { Box } from '@/data/score'
import type { Line, LinkedScore, Step } from '@/engine/score/model'

// All places are in units of the picture's view box.

interface Point {
  x: number
  y: number
}

const STAFF_SPACE = 1.71
/** Scores that come as a picture are drawn larger; sizes of marks are given for the others. */
export const markUnit = ({ version }: LinkedScore) => (version ? 10 / STAFF_SPACE : 1)

/** One for each hand. */
export const hasTwoStaves = (score: LinkedScore, { height }: Line) => height > 8 * STAFF_SPACE * markUnit(score)

export const lineOf = ({ notes }: Step): Line => notes[0]!.currentMeasure.currentLine
export const bottomOf = ({ y, height }: Pick<Box, 'y' | 'height'>) => y + height
const rightOf = ({ x, width }: Pick<Box, 'x' | 'width'>) => x + width

/** A rest over a whole bar stands in its middle, whatever begins with it. */
export const leftOf = ({ notes }: Step) => Math.min(...notes.map(({ x }) => x))

/** From a line to the next one. */
export function roomBelow(score: LinkedScore, line: Line): number {
  const { lineInfo } = score
  const next = lineInfo[line.lineNo + 1]
  if (next) return next.y - bottomOf(line)
  const before = lineInfo[line.lineNo - 1]
  return before && lineInfo.length > 2 ? line.y - bottomOf(before) : 12 * STAFF_SPACE * markUnit(score)
}

/** Where music that has come to a step stands: 3.5 is halfway from step 3 to step 4, or to the end of its bar. */
export function placeOf({ stepQueue: { steps } }: LinkedScore, position: number) {
  const index = Math.floor(position)
  const step = steps[index]
  if (!step) return
  const next = steps[index + 1]
  const [from, to] = [
    leftOf(step),
    // a bar that is repeated at once has the same place, but the music doesn't run backwards
    next?.playMeasureIdx === step.playMeasureIdx ? leftOf(next) : rightOf(step.notes[0]!.currentMeasure),
  ]
  return { line: lineOf(step), x: from + (to - from) * (position - index) }
}

/** The step that a tap means: one of the bar under the finger, or of the nearest bar. */
export function stepAt({ stepQueue: { steps }, pageInfo }: LinkedScore, point: Point): number {
  let nearest = 0
  let least = Infinity
  for (const { stepNo, notes } of steps) {
    const distance = Math.min(...notes.map((note) => Math.abs(note.x + note.width / 2 - point.x)))
    const whole = distanceTo(notes[0]!.currentMeasure, point) * pageInfo.viewBoxWidth + distance
    if (whole < least) [nearest, least] = [stepNo, whole]
  }
  return nearest
}

function distanceTo(box: Box, { x, y }: Point): number {
  return Math.hypot(Math.max(box.x - x, x - rightOf(box), 0), Math.max(box.y - y, y - bottomOf(box), 0))
}

/** Where the page begins that shows a line, when as much as `extent` can be seen at once. */
export function pageTop(score: LinkedScore, line: Line, extent: number, hasNames = false): number {
  let top = -Infinity
  for (const each of score.lineInfo.slice(0, line.lineNo + 1))
    if (top + extent <= bottomOf(each) + roomBelow(score, each)) top = each.y - marginAbove(score, each, hasNames)
  return top
}

/** The marks of the line before would stand there without their notes, and its sung names, which are halfway down. */
function marginAbove(score: LinkedScore, { lineNo }: Line, hasNames: boolean): number {
  const unit = markUnit(score)
  const before = score.lineInfo[lineNo - 1]
  const room = before ? roomBelow(score, before) : Infinity
  return Math.min(15 * unit, room - 6 * unit, hasNames ? room / 2 - 2 * unit : Infinity)
}

/** Where marks may begin below a line: a little lower, and never on one of these note heads. */
export function belowHeads(score: LinkedScore, line: Line, heads: Pick<Box, 'y' | 'height'>[]): number {
  const unit = markUnit(score)
  return Math.max(bottomOf(line) + unit, ...heads.map((head) => bottomOf(head) + 0.3 * unit))
}

/** The notes whose heads stand between two places of a line. */
export function notesOver({ noteInfo }: LinkedScore, line: Line, left: number, right: number): Box[] {
  return noteInfo.filter((note) => note.currentMeasure.currentLine === line && rightOf(note) > left && note.x < right)
}
