/**
 * The phone's folders, below the roots `_doc/`, `_documents/`, `_downloads/`, `_temp/` and `_www/` (the app's own files:
 * read only; its folders open, and list as empty).
 *
 * Every call takes the app path (`_doc/musicImg/x.png`) and the full path (the same with "/" in front); "//" counts as one
 * "/", and a path without a root lies below `_doc/`. One that leaves its root rejects with `forbidden`. Calls on one path
 * take effect in the order in which they were made.
 */
export type FolderTag = 'PRIVATE_DOC' | 'PUBLIC_DOCUMENTS' | 'PUBLIC_DOWNLOADS' | 'PRIVATE_WWW'

/** The paths of a folder end with "/". */
export interface Entry {
  name: string
  path: string
  fullPath: string
  isDirectory: boolean
  size: number
}

export interface Files {
  root(tag: FolderTag): Promise<Entry>
  /** Opens a folder and creates it when missing, unless told otherwise. With `exclusive` an existing one is a failure. */
  folder(path: string, options?: { create?: boolean; exclusive?: boolean }): Promise<Entry>
  find(path: string): Promise<Entry | null>
  list(folder: string): Promise<Entry[]>
  /** Rejects with `missing` when there is no such file; so do the other readers. */
  readText(path: string): Promise<string>
  readBytes(path: string): Promise<ArrayBuffer>
  /** Replaces the whole content; a reader sees the old file or the new one. Missing folders are created. */
  write(path: string, content: string | Blob | ArrayBuffer): Promise<void>
  /** Removes a file, or a folder with everything in it. A missing target is success, a root `forbidden`. */
  remove(path: string): Promise<void>
  /** Keeps the content in `_temp/` until the next start of the app, and answers its path, which ends with the name. */
  temporary(name: string, content: Blob): Promise<string>
  /** For `<img>`, `<audio>` and `<video>`; good until the file changes, so ask again when you show it again. */
  address(path: string): Promise<string>
  toFullPath(path: string): string
  toAppPath(path: string): string
  /** Whether a text from outside may become part of a path: not "", ".", "..", nor anything with "/" or "\". */
  isName(text: string): boolean
}

export interface Zip {
  /** Rejects with `forbidden`, before anything is written, when an entry would leave the folder. */
  extract(archive: string, folder: string): Promise<void>
  /** Packs a file, or what lies in a folder. The target may lie inside the source and leaves itself out. */
  compress(source: string, target: string): Promise<void>
}
