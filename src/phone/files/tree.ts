/*
 * Carries out reads and changes of files by path. `place` gives the path its one form, the queue
 * learns whether the job reads or changes it, and the job then runs on `ownFiles` for `_www` or on
 * the given disk for the other roots. The archive calls enter the same queue with two paths, a
 * source that is read and a target that changes. Both share the map of object URLs, from which a
 * change drops the ones it has made stale.
 */
import { lastPart } from '@/data/paths'
import { phoneError, type PhoneError } from '../error'
import type { Entry, Files, FolderTag, Zip } from './contract'
import type { Disk, Found } from './disk'
import { inOrder, type Use } from './order'
import { ownFiles, servedAddress } from './ownFiles'
import { isName, isWithin, place, ROOTS, toAppPath, toFullPath } from './paths'
import type { Guest, Packer } from './zip'

const TAGS: Record<FolderTag, string> = {
  PRIVATE_DOC: '_doc',
  PUBLIC_DOCUMENTS: '_documents',
  PUBLIC_DOWNLOADS: '_downloads',
  PRIVATE_WWW: '_www',
}

const isOwn = (path: string) => isWithin(path, '_www')

function entry(path: string, { isDirectory, size }: Omit<Found, 'name'>): Entry {
  // A folder's path goes out with a closing "/", which `place` takes off again when it comes back
  // in.
  const appPath = isDirectory ? `${path}/` : path
  return { name: lastPart(path), path: appPath, fullPath: toFullPath(appPath), isDirectory, size }
}
const folderEntry = (path: string) => entry(path, { isDirectory: true, size: 0 })

/**
 * Lets an error with a text for a code through as it is; anything else, a plain `Error` without a
 * code included, becomes `failed` with its message.
 */
function failed(error: PhoneError): never {
  // the browser's own errors carry numbers
  throw typeof error.code === 'string' ? error : phoneError('failed', error.message)
}

/** The phone's files over whatever holds them. `guests` are the files that belong to the tree and lie elsewhere. */
export function phoneFiles(disk: Disk, packer: Packer, guests: () => Promise<Guest[]>): { files: Files; zip: Zip } {
  const queue = inOrder()
  const run = <T>(uses: Use[], job: () => Promise<T>) => queue(uses, () => job().catch(failed))

  type Job<T> = (disk: Disk, at: string) => Promise<T>
  // Being `async`, it turns a path that `place` refuses into a rejection instead of a throw at the
  // caller, and such a call never enters the queue.
  async function use<T>(path: string, changes: boolean, job: Job<T>) {
    const at = place(path)
    return run([{ path: at, changes }], () => job(isOwn(at) ? ownFiles : disk, at))
  }
  const reading = <T>(path: string, job: Job<T>) => use(path, false, job)
  const changing = <T>(path: string, job: Job<T>) => use(path, true, job)

  const addresses = new Map<string, string>()
  // Takes back the addresses of the changed path and of what lies below it: removing `_doc/a` also
  // ends the one of `_doc/a/b.png`. Without this, `address` would go on showing the old content.
  function outdate(changed: string) {
    for (const [path, address] of addresses) {
      if (!isWithin(path, changed)) continue
      URL.revokeObjectURL(address)
      addresses.delete(path)
    }
  }

  let temporaries = 0

  const files: Files = {
    toAppPath,
    toFullPath,
    isName,
    root: async (tag) => folderEntry(TAGS[tag]),

    // `create` also tells the queue whether this is a change, so a call with `create: false`
    // enters as a read. `exclusive` has an effect only together with `create`.
    folder: (path, { create = true, exclusive = false } = {}) =>
      use(path, create, async (disk, at) => {
        if (isOwn(at)) return folderEntry(at)
        const found = await disk.find(at)
        if (found && !found.isDirectory) throw phoneError('failed', `${path} is a file`)
        if (found && create && exclusive) throw phoneError('failed', `${path} exists`)
        if (!found && !create) throw phoneError('missing', `no folder ${path}`)
        if (!found) await disk.makeFolder(at)
        return folderEntry(at)
      }),

    find: (path) =>
      reading(path, async (disk, at) => {
        if (ROOTS.includes(at)) return folderEntry(at)
        const found = await disk.find(at)
        return found ? entry(at, found) : null
      }),

    list: (folder) =>
      reading(folder, async (disk, at) => (await disk.list(at)).map((found) => entry(`${at}/${found.name}`, found))),

    readText: (path) => reading(path, async (disk, at) => (await disk.read(at)).text()),
    readBytes: (path) => reading(path, async (disk, at) => (await disk.read(at)).arrayBuffer()),

    write(path, content) {
      const kept = new Blob([content]) // the caller may change its own meanwhile
      return changing(path, async (disk, at) => {
        await disk.write(at, kept)
        outdate(at)
      })
    },

    remove: (path) =>
      changing(path, async (disk, at) => {
        if (ROOTS.includes(at)) throw phoneError('forbidden', `${at} stays`)
        await disk.remove(at)
        outdate(at)
      }),

    async temporary(name, content) {
      if (!isName(name)) throw phoneError('forbidden', `${name} is no file name`)
      // The count goes up before the first `await`, so calls made at the same time get different
      // folders, such as `_temp/1/a.png` and `_temp/2/a.png`. It starts over with each
      // `phoneFiles`.
      const path = `_temp/${++temporaries}/${name}` // two pictures of one name are two files
      await files.write(path, content)
      return path
    },

    address: (path) =>
      reading(path, async (disk, at) => {
        if (isOwn(at)) return servedAddress(at)
        // The file is read only when no address is kept for it; a kept one is handed out until
        // `outdate` revokes it.
        const address = addresses.get(at) ?? URL.createObjectURL(await disk.read(at))
        addresses.set(at, address)
        return address
      }),
  }

  async function between(source: string, target: string, job: (from: string, to: string) => Promise<void>) {
    const [from, to] = [place(source), place(target)]
    const uses = [
      { path: from, changes: false },
      { path: to, changes: true },
    ]
    await run(uses, async () => {
      // `_www` may be the source of an archive call but not its target.
      if (isOwn(to)) throw phoneError('forbidden', `${target} is read only`)
      // what breaks off halfway has replaced files too
      await job(from, to).finally(() => outdate(to))
    })
  }

  const zip: Zip = {
    extract: (archive, folder) =>
      between(archive, folder, async (from, to) =>
        packer.extract(await (isOwn(from) ? ownFiles : disk).read(from), to),
      ),

    compress: (source, target) =>
      between(source, target, async (from, to) => {
        // Asked for inside the job, so that the guests are those of the moment when the queue lets
        // it run, not of the call.
        const inside = (await guests()).filter(({ path }) => isWithin(path, from))
        await packer.compress(from, to, inside)
      }),
  }

  return { files, zip }
}
