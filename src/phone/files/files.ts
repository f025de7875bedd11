import { MINUTE } from '@/data/durations'
import { worked } from '@/data/worked'
import { PATIENCE } from '../arriving'
import { ownName } from '../bench'
import { exportDatabases } from '../database/database'
import { phoneError } from '../error'
import { askWorker } from '../tasks'
import { privateDisk } from './privateDisk'
import { phoneFiles } from './tree'
import type { FileTasks } from './worker'

/** Whether this browser still has them: a private window may drop them while nobody touches it. */
const areKept = () => worked(navigator.storage.getDirectory().then((all) => all.getDirectoryHandle(ownName('files'))))

const IDLE = 5 * MINUTE
/** Calls once, at the first tap after a rest in which the files went. Answers what adds a window to those it watches. */
export function onFilesLost(tell: () => void) {
  let last = Date.now()
  let isTold = false
  async function look() {
    const rest = Date.now() - last
    last = Date.now()
    if (isTold || rest < IDLE || (await areKept())) return
    isTold = true
    tell()
  }
  return (window: Window) => window.addEventListener('pointerdown', look, true)
}

/** The browser can't write files that last. */
export const TOO_OLD = phoneError('missing', 'no way to write a file at once')

/** The phone's files in this browser, without those that the last run left in `_temp/`. */
export async function openFiles() {
  const name = ownName('files')
  const worker = new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name })
  // nothing goes on without it, so a slow line may take its time
  const ask = askWorker<FileTasks>(worker, { within: 3 * PATIENCE })
  const disk = privateDisk(name)
  await disk.prepare()
  if (!(await ask('writesAtOnce'))) throw TOO_OLD
  return phoneFiles(
    { ...disk, write: (path, content) => ask('write', path, content) },
    {
      extract: (archive, folder) => ask('extract', archive, folder),
      compress: (source, target, guests) => ask('compress', source, target, guests),
    },
    exportDatabases,
  )
}
