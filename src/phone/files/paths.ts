/*
 * Brings any spelling of a path under one of the roots and then into a single form, so that paths
 * can be compared as plain text. `isWithin` relies on that form: it knows nothing of `..` or
 * doubled slashes.
 */
import { phoneError } from '../error'

export const ROOTS = ['_doc', '_documents', '_downloads', '_temp', '_www']

export function toAppPath(path: string): string {
  const plain = path.replace(/\/+/g, '/').replace(/^\//, '')
  if (ROOTS.includes(plain)) return `${plain}/`
  return ROOTS.some((root) => plain.startsWith(`${root}/`)) ? plain : `_doc/${plain}`
}

export const toFullPath = (path: string) => `/${toAppPath(path)}`

export const isName = (text: string) => !['', '.', '..'].includes(text) && !/[\\/]/.test(text)

/** The one spelling under which the tree knows a path: an app path without `.`, `..` and closing "/". */
export function place(path: string): string {
  const [root, ...names] = toAppPath(path).split('/')
  const inside: string[] = []
  // `a/../b` ends as `_doc/b`; `a/../../b` throws, since the second `..` finds nothing left to
  // take away.
  for (const name of names) {
    if (isName(name)) inside.push(name)
    else if (name.includes('\\') || (name === '..' && !inside.pop()))
      throw phoneError('forbidden', `${path} leaves its folder`)
  }
  return [root, ...inside].join('/')
}

export const isWithin = (path: string, folder: string) => path === folder || path.startsWith(`${folder}/`)
/** "" for a root. */
export const folderOf = (path: string) => path.slice(0, Math.max(0, path.lastIndexOf('/')))
