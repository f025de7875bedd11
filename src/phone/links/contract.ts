/** Call `copy` and `open` straight from the tap: behind a slow `await` the browser refuses both. */
export interface Links {
  copy(text: string): Promise<void>
  /** Rejects when nothing can open it: in a browser a given `packageName`, or an address that only an app understands. */
  open(address: string, packageName?: string): Promise<void>
  /** Only the messenger counts as installed. */
  isInstalled(app: { package: string; scheme: string }): boolean
}
