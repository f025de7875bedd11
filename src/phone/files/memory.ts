/*
 * Keeps files and folders in one map from path to content and sets the common `phoneFiles` and
 * packer on it, so tests meet the same rules for paths as the app. A folder is an entry of its
 * own, marked with `FOLDER`, and so exists while empty. Writing makes the parents first.
 */
import { lastPart } from '@/data/paths'
import { phoneError } from '../error'
import type { Files, Zip } from './contract'
import type { Disk, Found } from './disk'
import { folderOf, isWithin, ROOTS } from './paths'
import { phoneFiles } from './tree'
import { packerFor, type Guest } from './zip'

const FOLDER = Symbol('folder')

function memoryDisk(): Disk {
  const tree = new Map<string, Blob | typeof FOLDER>(ROOTS.map((root) => [root, FOLDER]))

  const foundAt = (path: string): Found | undefined => {
    const content = tree.get(path)
    const isDirectory = content === FOLDER
    // An empty file is still a `Blob` and passes; `undefined` means that nothing is there.
    return content && { name: lastPart(path), isDirectory, size: isDirectory ? 0 : content.size }
  }
  const disk: Disk = {
    find: async (path) => foundAt(path),
    async list(folder) {
      if (tree.get(folder) !== FOLDER) throw phoneError('missing', `no folder ${folder}`)
      return [...tree.keys()].filter((path) => folderOf(path) === folder).map((path) => foundAt(path)!)
    },
    async read(path) {
      const content = tree.get(path)
      if (!content || content === FOLDER) throw phoneError('missing', `no file ${path}`)
      return content
    },
    async write(path, content) {
      if (tree.get(path) === FOLDER) throw phoneError('failed', `${path} is a folder`)
      await disk.makeFolder(folderOf(path))
      tree.set(path, content)
    },
    async makeFolder(path) {
      if (tree.get(path) === FOLDER) return
      if (tree.has(path)) throw phoneError('failed', `${path} is a file`)
      // Climbs to the first folder that exists, then creates downwards: for `_doc/a/b`, first `a`,
      // then `b`. A file on the way makes it fail.
      await disk.makeFolder(folderOf(path))
      tree.set(path, FOLDER)
    },
    async remove(path) {
      // Takes the path itself along. A `Map` allows deleting while its keys are walked.
      for (const other of tree.keys()) if (isWithin(other, path)) tree.delete(other)
    },
  }
  return disk
}

/** Files and zip without a browser, for tests: empty at every call. */
export function memoryFiles(guests: () => Promise<Guest[]> = async () => []): { files: Files; zip: Zip } {
  const disk = memoryDisk()
  return phoneFiles(disk, packerFor(disk), guests)
}
