import { errorJSON, parseJSONStr } from '@/data/values'
import { _selectSpecialInfo, updateSpecialInfo } from '@/practice'

export interface KeptRows<T> {
  results: T[]
  /** The backend didn't answer: these are the rows that it gave last, if there are any. */
  isOld?: true
}

/**
 * Reads rows and keeps them on this phone for the times without a line. Never rejects. A label may have been used for
 * somebody else before: `isWanted` tells whether a kept row is of those that were asked for.
 */
export async function orKept<T>(
  label: string,
  ask: () => Promise<T[]>,
  isWanted: (row: T) => boolean = () => true,
): Promise<KeptRows<T>> {
  try {
    const results = await ask()
    // a full phone can still show them
    await updateSpecialInfo(label, JSON.stringify({ results })).catch(() => {})
    return { results }
  } catch (error) {
    console.error(label, errorJSON(error))
    const { results = [] } = parseJSONStr<{ results?: T[] }>(await _selectSpecialInfo(label))
    return { results: results.every(isWanted) ? results : [], isOld: true }
  }
}

/** Rejects when there was neither an answer nor a copy: then nobody knows whether there are any. */
export async function known<T>(asked: Promise<KeptRows<T>>) {
  const { results, isOld } = await asked
  if (isOld && !results.length) throw new Error('no answer, and nothing kept')
  return results
}
