import type { ScoreFile, ScoreInfo } from '../../src/data/score'
import { compose } from './compose/compose'
import type { Engraver } from './engrave/engraver'
import { meiOf, pageWidth } from './engrave/mei'
import { readPicture } from './engrave/picture'
import { infoOf } from './info'

/** Raise it when the same id gives another score than before. */
export const GENERATOR_VERSION = 6

/** The score behind an id with its page as markup; nothing when the id names no instrument. */
export async function makeScore(
  id: string,
  engraver: Engraver,
): Promise<{ file: ScoreFile; page: string } | undefined> {
  const sheet = compose(id)
  if (!sheet) return
  const picture = readPicture(await engraver.draw(meiOf(sheet), pageWidth(sheet)))
  const score = infoOf(sheet, picture)
  const file = sheet.asPicture ? { svg: `${id}.png`, score: forPicture(score) } : { svg: picture.svg, score }
  return { file, page: picture.svg }
}

/** Scores that come with a picture have staff lines 10 units apart. */
function forPicture(score: ScoreInfo): ScoreInfo {
  const SIZES = ['x', 'y', 'width', 'height', 'left', 'right', 'viewBoxWidth', 'viewBoxHeight']
  const larger = (key: string, value: unknown) =>
    SIZES.includes(key) && typeof value === 'number' ? (value * 10) / 1.71 : value
  return { ...(JSON.parse(JSON.stringify(score, larger)) as ScoreInfo), version: '20201020' }
}
