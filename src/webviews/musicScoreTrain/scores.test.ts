/*
 * Reads the scores of three levels from disk, links each one and checks that the page turned to
 * for a line shows that line whole.
 */
import { readFileSync } from 'node:fs'
import { expect, it } from 'vitest'
import type { ScoreFile } from '@/data/score'
import { linkScore } from '@/engine/score/link'
import { pageTop } from '@/webviews/shared/overlay/places'

/** Of the place for the music, as a share of its width. */
const HEIGHT = 0.6

it.each(['primary', 'middle', 'senior'])('turns the pages of the level %s so that every line is seen', (level) => {
  const scores: ScoreFile[] = JSON.parse(readFileSync(`public/static/basicTrain/${level}.json`, 'utf8'))
  for (const { score } of scores) {
    const linked = linkScore(score)
    const extent = HEIGHT * score.pageInfo.viewBoxWidth
    for (const line of linked.lineInfo) {
      // A page that would begin above the picture is held at 0, so the first lines are measured
      // from its top edge.
      const top = Math.max(0, pageTop(linked, line, extent))
      expect(line.y).toBeGreaterThan(top)
      expect(line.y + line.height).toBeLessThan(top + extent)
    }
  }
})
