import { phoneError } from '../error'
import type { Disk } from './disk'

const refuse = async (path: string) => {
  throw phoneError('forbidden', `${path} is read only`)
}

/** Where the app itself is served; its document owns the phone. */
export const servedAddress = (path: string) =>
  new URL(path.split('/').slice(1).map(encodeURIComponent).join('/'), document.baseURI).href

async function read(path: string) {
  const answer = typeof document === 'undefined' ? undefined : await fetch(servedAddress(path)).catch(() => undefined)
  if (!answer?.ok) throw phoneError('missing', `${path} is no file of the app`)
  return answer.blob()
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
