/** All calls work on every device; the page chooses by the system. */
export interface Permissions {
  /** As on iOS. */
  state(what: 'RECORD' | 'CAMERA' | 'ALBUM'): Promise<'authorized' | 'denied' | 'undetermined'>
  /** As on iOS: whether it was granted before. Asks nobody. */
  probe(what: 'record'): Promise<boolean>
  /**
   * As on Android: asks the user for "android.permission.RECORD_AUDIO" and "android.permission.CAMERA". Every name comes
   * back in one of the lists.
   */
  request(names: string[]): Promise<Record<'granted' | 'deniedPresent' | 'deniedAlways', string[]>>
  /** No browser opens its settings: a sheet tells where the switch is. */
  openSettings(): void
}
