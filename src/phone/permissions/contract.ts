export interface Permissions {
  state(what: 'RECORD' | 'CAMERA' | 'ALBUM'): Promise<'authorized' | 'denied' | 'undetermined'> // as on iOS
  probe(what: 'record'): Promise<boolean> // as on iOS
  request(names: string[]): Promise<Record<'granted' | 'deniedPresent' | 'deniedAlways', string[]>> // as on Android
  openSettings(): void
}
