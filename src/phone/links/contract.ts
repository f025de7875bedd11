export interface Links {
  copy(text: string): Promise<void>
  open(address: string, packageName?: string): Promise<void> // rejects when nothing can open it
  isInstalled(app: { package: string; scheme: string }): boolean
}
