/** When the microphone heard how much. */
interface Level {
  /** Seconds. */
  time: number
  volume: number
}

/**
 * Is the newest frame the third of three clicks, one beat apart? A click is a sharp change of volume; nobody knows how
 * loud it is.
 */
export function isThirdClick(heard: Level[], beat: number): boolean {
  const newest = heard.length - 1
  const now = heard[newest]?.time ?? 0
  if (newest < 2 || now - heard[0]!.time < 2.1 * beat) return false
  return [0, 1, 2].every((beats) => isClick(heard, firstAfter(heard, now - beats * beat)))
}

/** The first frame less than so long ago; the newest for now. */
function firstAfter(heard: Level[], time: number): number {
  let i = heard.length - 1
  while (i > 0 && heard[i - 1]!.time > time) i--
  return i
}

function isClick(heard: Level[], end: number): boolean {
  if (end < 2) return false
  const volumes = heard.slice(end - 2, end + 1).map(({ volume }) => volume)
  return Math.max(...volumes) - Math.min(...volumes) > 10
}
