/** Level and question of a route; the first of all when it names none. */
export function questionTypeAt(indexObj: unknown): { levelTypeIdx: number; questionIdx: number } {
  try {
    const { levelTypeIdx, questionIdx } = JSON.parse(String(indexObj)) as Record<string, unknown>
    const place = { levelTypeIdx: Number(levelTypeIdx), questionIdx: Number(questionIdx) }
    if (place.levelTypeIdx > -1 && place.questionIdx > -1) return place
  } catch {
    // as if it weren't there
  }
  return { levelTypeIdx: 0, questionIdx: 0 }
}
