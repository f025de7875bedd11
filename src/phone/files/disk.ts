export interface Found {
  name: string
  isDirectory: boolean
  size: number
}

/** What holds the tree. Paths come as `place` spells them; reading what is not there rejects with `missing`. */
export interface Disk {
  find(path: string): Promise<Found | undefined>
  list(folder: string): Promise<Found[]>
  read(path: string): Promise<Blob>
  /** Creates missing folders, and replaces a file at once or not at all. */
  write(path: string, content: Blob): Promise<void>
  makeFolder(path: string): Promise<void>
  remove(path: string): Promise<void>
}
