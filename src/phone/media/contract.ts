export interface AudioOptions {
  src?: string
  autoplay?: boolean
  loop?: boolean
  volume?: number
  startTime?: number
  title?: string
  epname?: string
  singer?: string
  coverImgUrl?: string
  backgroundControl?: boolean
}
export interface AudioPlayer {
  src: string // address or file path; a change stops the old one
  readonly paused: boolean
  readonly currentTime: number
  readonly duration: number
  play(): Promise<void>
  pause(): void
  seek(seconds: number): void
  stop(): void
  close(): void // stop: pause, back to the start
  on(event: 'play' | 'pause' | 'ended' | 'error' | 'timeupdate', run: () => void): () => void
}
export interface Track {
  source: string
  title: string
  performer: string
  cover: string
}
export interface PlayList {
  // what `$sharedAudio` is
  set(tracks: Track[]): void
  choose(index: number): void
  play(index: number): void
  stop(): void
  unwatch(key: string): void
  watch(
    key: string,
    run: (state: { tracks: Track[]; index: number; paused: boolean; currentTime: number }) => void,
  ): void
}
export interface Recording {
  stop(): void
  readonly finished: Promise<{ path: string; seconds: number }>
}
export interface RecorderOptions {
  duration?: number
  sampleRate?: number
  numberOfChannels?: number
  encodeBitRate?: number
  format?: 'aac' | 'mp3'
  folder?: string
}
export interface Media {
  createPlayer(options?: AudioOptions): AudioPlayer
  createPlayList(options?: { autoplay?: boolean; continued?: boolean }): PlayList
  record(options?: RecorderOptions): Promise<Recording> // resolves when recording has begun
  pickPictures(options?: { count?: number; from?: ('camera' | 'album')[] }): Promise<string[]>
  pickVideo(options?: {
    from?: ('camera' | 'album')[]
  }): Promise<{ path: string; width: number; height: number; duration: number }>
  takePicture(): Promise<string>
  recordVideo(): Promise<string>
  saveToAlbum(path: string): Promise<void>
  preview(addresses: string[], start?: number): void // full screen, loops
  pictureInfo(source: string): Promise<{ path: string; width: number; height: number; orientation: 'up' }>
}
