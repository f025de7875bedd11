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
  /** The phone's own media controls show title, singer and cover. */
  backgroundControl?: boolean
}

/** One sound. A page closes its players in `onUnload`. */
export interface AudioPlayer {
  /** Address or file path; a change stops the old one. */
  src: string
  readonly paused: boolean
  readonly currentTime: number
  /** 0 as long as it is unknown. */
  readonly duration: number
  play(): Promise<void>
  pause(): void
  seek(seconds: number): void
  /** Pause, and back to the start. */
  stop(): void
  close(): void
  /** Answers its own removal. A sound that plays to its end reports `pause`, then `ended`. */
  on(event: 'play' | 'pause' | 'ended' | 'error' | 'timeupdate', run: () => void): () => void
}

export interface Track {
  source: string
  title: string
  performer: string
  cover: string
}

/** The tracks of a player view and the one that it shows. `$sharedAudio` is one. */
export interface PlayList {
  /** Replaces the list; what played stops. */
  set(tracks: Track[]): void
  /** Shows a track. It starts by itself only if the list was made with `autoplay` and another track was playing. */
  choose(index: number): void
  /** Goes on where the track was paused. */
  play(index: number): void
  pause(): void
  /** Pause, and back to the start. */
  stop(): void
  seek(seconds: number): void
  /** Tells of every change under a key of the caller's own. `paused` stays true until there is sound. */
  watch(
    key: string,
    run: (state: { tracks: Track[]; index: number; paused: boolean; currentTime: number; duration: number }) => void,
  ): void
  unwatch(key: string): void
}

export interface Recording {
  stop(): void
  /** The finished file, for whoever started the recording. */
  readonly finished: Promise<{ path: string; seconds: number }>
}

/** Clips are always mp3 with one channel at 48000 Hz: they then play on every phone. */
export interface RecorderOptions {
  /** In ms, 600000 unless told; reaching it ends the recording like `stop`. */
  duration?: number
  /** Bits per second. */
  encodeBitRate?: number
  /** Where the file goes, `_temp/` unless told. */
  folder?: string
}

/**
 * Sounds, pictures and films. Results are file paths in the order of the pick, whose last part is the file's own name.
 * Cancelling rejects with `cancelled`: show nothing.
 */
export interface Media {
  createPlayer(options?: AudioOptions): AudioPlayer
  createPlayList(options?: { autoplay?: boolean }): PlayList
  /** Resolves when recording has begun. There is one recording at a time on the whole phone: a second one is `busy`. */
  record(options?: RecorderOptions): Promise<Recording>
  /** At most `count` pictures, 9 unless told. */
  pickPictures(options?: { count?: number; from?: ('camera' | 'album')[] }): Promise<string[]>
  /** The duration is in seconds. A film that this phone can't play has no measures. */
  pickVideo(options?: {
    from?: ('camera' | 'album')[]
  }): Promise<{ path: string; width?: number; height?: number; duration?: number }>
  takePicture(): Promise<string>
  recordVideo(): Promise<string>
  saveToAlbum(path: string): Promise<void>
  /** Full screen, swiped in a loop. */
  preview(addresses: string[], start?: number): void
  /**
   * The size as shown, with the camera's rotation applied, and the path of a file with the picture: a copy, if `source`
   * is an address. An unreadable picture rejects.
   */
  pictureInfo(source: string): Promise<{ path: string; width: number; height: number; orientation: 'up' }>
}
