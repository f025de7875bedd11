import { bench } from '../bench'
import { exportDatabases } from '../database/database'
import { askWorker } from '../tasks'
import { privateDisk } from './privateDisk'
import { phoneFiles } from './tree'
import type { FileTasks } from './worker'

/** The phone's files in this browser, without those that the last run left in `_temp/`. */
export async function openFiles() {
  const name = ['files', bench.phone && encodeURIComponent(bench.phone)].filter(Boolean).join('-')
  const ask = askWorker<FileTasks>(new Worker(new URL('./worker.ts', import.meta.url), { type: 'module', name }))
  const disk = privateDisk(name)
  await disk.prepare()
  return phoneFiles(
    { ...disk, write: (path, content) => ask('write', path, content) },
    {
      extract: (archive, folder) => ask('extract', archive, folder),
      compress: (source, target, guests) => ask('compress', source, target, guests),
    },
    exportDatabases,
  )
}
