import { lastPart } from '@/data/paths'
import { worked } from '@/data/worked'
import { phoneError } from '../error'
import type { Disk, Found } from './disk'
import { folderOf, ROOTS } from './paths'

// what the library of types leaves out
interface Writer {
  truncate(size: number): void
  getSize(): number
  write(bytes: Uint8Array, options: { at: number }): number
  flush(): void
  close(): void
}
interface Handle extends FileSystemFileHandle {
  createSyncAccessHandle(): Promise<Writer>
  move?(folder: FileSystemDirectoryHandle, name: string): Promise<void>
}

const UNFINISHED = 'unfinished'
const PIECE = 4_000_000

const absent = (error: Error) => ['NotFoundError', 'TypeMismatchError'].includes(error.name)
const orMissing = (path: string) => (error: Error) => {
  throw absent(error) ? phoneError('missing', `nothing to read at ${path}`) : error
}
const orNothing = (error: Error) => {
  if (!absent(error)) throw error
  return undefined
}

const noRoom = () => phoneError('failed', 'no room for the file')

async function fill(file: Handle, content: Blob) {
  const writer = await file.createSyncAccessHandle()
  try {
    // a full phone doesn't complain: it leaves the size as it was, or writes what fits
    writer.truncate(content.size)
    if (writer.getSize() !== content.size) throw noRoom()
    for (let at = 0; at < content.size; at += PIECE) {
      const piece = new Uint8Array(await content.slice(at, at + PIECE).arrayBuffer())
      if (writer.write(piece, { at }) !== piece.length) throw noRoom()
    }
    writer.flush()
  } finally {
    writer.close()
  }
}

/** For browsers that can't move a file. What breaks off halfway is removed: half a score would pass for a whole one. */
async function copy(content: Blob, folder: FileSystemDirectoryHandle, name: string) {
  const file = (await folder.getFileHandle(name, { create: true })) as Handle
  try {
    await fill(file, content)
  } catch (error) {
    // of any other size it is the old one, which nothing has touched
    if ([0, content.size].includes((await file.getFile()).size)) await folder.removeEntry(name)
    throw error
  }
}

async function described(handle: FileSystemHandle): Promise<Found> {
  const isDirectory = handle.kind === 'directory'
  const size = isDirectory ? 0 : (await (handle as FileSystemFileHandle).getFile()).size
  return { name: handle.name, isDirectory, size }
}

/** The browser's private file system. `write` works in a worker alone: not every browser can write from a page. */
export function privateDisk(name: string): Disk & { prepare(): Promise<void>; writesAtOnce(): Promise<boolean> } {
  const open = (create: boolean) => (folder: Promise<FileSystemDirectoryHandle>, name: string) =>
    folder.then((handle) => handle.getDirectoryHandle(name, { create }))
  const top = navigator.storage.getDirectory().then((all) => all.getDirectoryHandle(name, { create: true }))
  const folderAt = (path: string, create = false) => path.split('/').filter(Boolean).reduce(open(create), top)

  let unfinishedFolder: Promise<FileSystemDirectoryHandle> | undefined

  async function handleAt(path: string): Promise<FileSystemHandle> {
    const folder = await folderAt(folderOf(path))
    return folder.getFileHandle(lastPart(path)).catch((error) => {
      if (error.name === 'TypeMismatchError') return folder.getDirectoryHandle(lastPart(path))
      throw error
    })
  }

  return {
    /** Empties what only lasts until the next start. */
    async prepare() {
      const folder = await top
      const gone = ['_temp', UNFINISHED].map((name) => folder.removeEntry(name, { recursive: true }).catch(() => {}))
      await Promise.all(gone)
      await Promise.all([...ROOTS, UNFINISHED].map((name) => folder.getDirectoryHandle(name, { create: true })))
    },

    find: (path) => handleAt(path).then(described).catch(orNothing),

    async list(path) {
      const handles: FileSystemHandle[] = []
      try {
        for await (const handle of (await folderAt(path)).values()) handles.push(handle)
      } catch (error) {
        orMissing(path)(error as Error)
      }
      return Promise.all(handles.map(described))
    },

    async read(path) {
      const folder = await folderAt(folderOf(path)).catch(orMissing(path))
      const file = await folder.getFileHandle(lastPart(path)).catch(orMissing(path))
      return file.getFile()
    },

    async write(path, content) {
      const folder = await folderAt(folderOf(path), true)
      const unfinished = await (unfinishedFolder ??= folderAt(UNFINISHED, true))
      const name = crypto.randomUUID()
      const file = (await unfinished.getFileHandle(name, { create: true })) as Handle
      try {
        await fill(file, content)
        // some browsers can't move a file, others have the call and refuse
        const isMoved = file.move && (await worked(file.move(folder, lastPart(path))))
        if (!isMoved) await copy(await file.getFile(), folder, lastPart(path))
      } finally {
        // after a copy or a failure it is still there
        await unfinished.removeEntry(name).catch(orNothing)
      }
    },

    /** Older browsers answer promises instead, for which neither this disk nor SQLite waits: nothing would be kept. */
    async writesAtOnce() {
      // after a reload the page before may still hold a file of its own
      const file = await (await folderAt(UNFINISHED)).getFileHandle(crypto.randomUUID(), { create: true })
      if (!('createSyncAccessHandle' in file)) return false
      const writer = await (file as Handle).createSyncAccessHandle()
      const answer: unknown = writer.truncate(0)
      await answer
      writer.close()
      return !(answer instanceof Promise)
    },

    async makeFolder(path) {
      await folderAt(path, true)
    },

    async remove(path) {
      const folder = await folderAt(folderOf(path)).catch(orNothing)
      await folder?.removeEntry(lastPart(path), { recursive: true }).catch(orNothing)
    },
  }
}
