export type FolderTag = 'PRIVATE_DOC' | 'PUBLIC_DOCUMENTS' | 'PUBLIC_DOWNLOADS' | 'PRIVATE_WWW'
export interface Entry {
  name: string
  path: string
  fullPath: string
  isDirectory: boolean
  size: number
}
export interface Files {
  root(tag: FolderTag): Promise<Entry>
  folder(path: string, options?: { create?: boolean; exclusive?: boolean }): Promise<Entry> // creates unless told
  find(path: string): Promise<Entry | null>
  list(folder: string): Promise<Entry[]>
  readText(path: string): Promise<string>
  readBytes(path: string): Promise<ArrayBuffer>
  write(path: string, content: string | Blob | ArrayBuffer): Promise<void>
  remove(path: string): Promise<void>
  temporary(name: string, content: Blob): Promise<string> // a file in _temp/
  address(path: string): Promise<string> // for <img>, <audio>, <video>
  toFullPath(path: string): string
  toAppPath(path: string): string
  isName(text: string): boolean // false for "", ".", ".." and anything with "/" or "\"
}
export interface Zip {
  extract(archive: string, folder: string): Promise<void>
  compress(source: string, target: string): Promise<void>
}
