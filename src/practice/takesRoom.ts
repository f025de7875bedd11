import { files } from '@/phone'
import { selectSql } from './database'
import type { TrainRow } from './rows'
import { TAKES } from './schema'
import { takeFilesOf } from './takes'
import { IS_LOCAL } from './fragments'

/** Removes the takes that the server has: who wants to hear one again fetches it. Answers whether there were any. */
async function removeSentTakes(): Promise<boolean> {
  const sent = ['TRAINLIST', 'STUDENTTRAINLIST'].map(
    (table) => `SELECT playAudio, ${TAKES} FROM ${table} WHERE NOT ${IS_LOCAL}`,
  )
  const runs = await selectSql<TrainRow>(sent.join(' UNION ALL '))
  const paths = new Set(runs.flatMap(takeFilesOf))
  const here = (await files.list('_documents/')).filter(({ path }) => paths.has(path))
  await Promise.all(here.map(({ path }) => files.remove(path)))
  return here.length > 0
}

/** A full phone has no word of its own for it; what has another one isn't about room. */
const isAboutRoom = (error: unknown) => [undefined, 'failed'].includes(Object(error).code)

/** Writes, and where that finds no room, once more after the takes have gone that the server has. */
export async function makingRoom<T>(write: () => Promise<T>): Promise<T> {
  try {
    return await write()
  } catch (error) {
    if (!isAboutRoom(error) || !(await removeSentTakes().catch(console.warn))) throw error
    return write()
  }
}
