/*
 * Unpacks archives onto a disk and packs files from it, with the whole archive and its contents in
 * memory. Both ways go through the disk's own calls, and names inside an archive are paths
 * relative to the folder in question.
 */
import { unzipSync, zipSync } from 'fflate'
import { lastPart } from '@/data/paths'
import { phoneError } from '../error'
import type { Disk } from './disk'
import { isWithin, place } from './paths'

/** A file of the tree that the disk doesn't hold: the database keeps its own. */
export interface Guest {
  path: string
  bytes: Uint8Array
}

export interface Packer {
  extract(archive: Blob, folder: string): Promise<void>
  compress(source: string, target: string, guests: Guest[]): Promise<void>
}

const AT_ONCE = 16

export const packerFor = (disk: Disk): Packer => ({
  async extract(archive, folder) {
    // The paths of all entries are checked before the first write, so one name that leads outside
    // leaves the folder untouched.
    const entries = Object.entries(unzipSync(await bytesOf(archive))).map(([name, bytes]) => ({
      path: inside(folder, name),
      isFolder: /[\\/]$/.test(name),
      bytes,
    }))
    const put = ({ path, isFolder, bytes }: (typeof entries)[number]) =>
      isFolder ? disk.makeFolder(path) : disk.write(path, blobOf(bytes))
    for (let i = 0; i < entries.length; i += AT_ONCE) {
      const writing = entries.slice(i, i + AT_ONCE).map(put)
      await Promise.allSettled(writing) // where one fails, the others still write
      // Everything has settled by now: this only passes on a failure, and then no further batch
      // begins.
      await Promise.all(writing)
    }
  },

  async compress(source, target, guests) {
    const content: Record<string, Uint8Array> = {}
    const isFolder = (await disk.find(source))?.isDirectory
    // With the source `_doc/a`, `_doc/a/b/c.txt` is stored as `b/c.txt`; the 1 is for the slash. A
    // single file keeps just its name.
    const inArchive = (path: string) => (isFolder ? path.slice(source.length + 1) : lastPart(path))

    const paths = isFolder ? await filesBelow(disk, source) : guests.length ? [] : [source]
    const read = async (path: string) => (content[inArchive(path)] = await bytesOf(await disk.read(path)))
    // A target inside the source is left out, or an older archive would be packed into its
    // successor.
    await Promise.all(paths.filter((path) => path !== target).map(read))
    for (const { path, bytes } of guests) content[inArchive(path)] = bytes

    await disk.write(target, blobOf(zipSync(content)))
  },
})

const blobOf = (bytes: Uint8Array) => new Blob([bytes as Uint8Array<ArrayBuffer>])
const bytesOf = async (content: Blob) => new Uint8Array(await content.arrayBuffer())

/**
 * Backslashes become slashes first, as `place` refuses them. `../x` for `_doc/a` comes out as
 * `_doc/x`, which `place` allows and `isWithin` then stops.
 */
function inside(folder: string, name: string) {
  const path = place(`${folder}/${name.replaceAll('\\', '/')}`)
  if (!isWithin(path, folder)) throw phoneError('forbidden', `${name} would leave ${folder}`)
  return path
}

async function filesBelow(disk: Disk, folder: string): Promise<string[]> {
  const found = await disk.list(folder)
  const paths = found.map(({ name, isDirectory }) =>
    isDirectory ? filesBelow(disk, `${folder}/${name}`) : [`${folder}/${name}`],
  )
  return (await Promise.all(paths)).flat()
}
