import { PATIENCE } from '../arriving'
import { phoneError } from '../error'
import { received } from '../network/download'
import { silence } from '../network/silence'
import type { Files } from './contract'
import type { Disk } from './disk'
import { isWithin, place } from './paths'

const refuse = async (path: string) => {
  throw phoneError('forbidden', `${path} is read only`)
}

/** Where the app itself is served: its own document lies at the root, the pages of its web views deeper. */
export const servedAddress = (path: string) =>
  new URL(
    path.split('/').slice(1).map(encodeURIComponent).join('/'),
    document.baseURI.replace(/hybrid\/html\/pages\/.*/, ''),
  ).href

/** Sounds are large: one may take its time, as long as something comes. */
async function fetched(address: string): Promise<Blob | undefined> {
  const stop = new AbortController()
  const { expectWithin, end } = silence(() => stop.abort())
  try {
    expectWithin(PATIENCE)
    const answer = await fetch(address, { signal: stop.signal })
    return answer.ok ? await received(answer, () => expectWithin(PATIENCE)) : undefined
  } finally {
    end()
  }
}

async function read(path: string) {
  const file = typeof document === 'undefined' ? undefined : await fetched(servedAddress(path)).catch(() => undefined)
  if (!file) throw phoneError('missing', `${path} is no file of the app`)
  return file
}

/** The app's own files, `_www/`. A web server tells no folder's content. */
export const ownFiles: Disk = {
  read,
  find: (path) =>
    read(path).then(
      ({ size }) => ({ name: path, isDirectory: false, size }),
      () => undefined,
    ),
  list: async () => [],
  write: refuse,
  makeFolder: refuse,
  remove: refuse,
}

async function own(path: string) {
  const at = place(path)
  if (!isWithin(at, '_www')) throw phoneError('missing', `${path} is not available here`)
  return at
}

/** For a page alone in a browser, which has the app's own files and no others. */
export const servedFiles: Pick<Files, 'readText' | 'readBytes' | 'address'> = {
  readText: async (path) => (await read(await own(path))).text(),
  readBytes: async (path) => (await read(await own(path))).arrayBuffer(),
  address: async (path) => servedAddress(await own(path)),
}
