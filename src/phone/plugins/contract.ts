/** Each callback gets its JSON text, which the object's attribute holds as well, set just before. */
interface Observed {
  setEventObserver(callbacks: Record<string, (answer: string) => void>): Promise<void>
}
type Call<A extends unknown[] = [], R = void> = (...args: A) => Promise<R>

/** Texts in files, in one piece or in several. */
export interface TextFiles {
  /** Empties the file. What `writeText` adds is there once `closeFile` has completed it. */
  openFile: Call<[path: string]>
  /** `true`: the piece was taken. */
  writeText: Call<[path: string, piece: string], boolean>
  closeFile: Call
  writeTextstrText2Write: Call<[path: string, text: string], boolean>
  /** The plaintext of an enciphered file. */
  readDecodeAsText: Call<[path: string], string>
  /** JSON `{strText}` with the file's text. */
  readAsText: Call<[path: string], string>
}

/** Deciphers scores: DES in CBC mode as Base64, with key and vector from the settings. */
export interface Cipher {
  connectDecodeSte: Call<[piece: string]>
  /** The plaintext of the pieces since the last `decode`. */
  decode: Call<[], string>
  decryptUseDESandKey: Call<[text: string, key: string], string>
}

interface ResourceBundle {
  /** JSON of a `ResourceList`. */
  ResourceBundle: Call<[folder: string], string>
}

export interface SoundEngine extends Observed {
  tolvDataInterface: string
  tolvDataAudioFile: string
  tolvDataFileAnalysis: string
  tolvDataAuthority: string
  StartMicroPhone: Call<[config: string]>
  CloseMicroPhone: Call
  GetMicphonePermission: Call
  StartOnsetDetector: Call<[switches: string]>
  StopOnsetDetector: Call
  StartPictchDetector: Call<[switches: string]>
  StopPictchDetector: Call
  StartVolumeDetector: Call
  StopVolumeDetector: Call
  StartSoundEngineRecordToMp3: Call<[path: string]>
  EndSoundEngineRecordToMp3: Call
  PauseSoundEngineRecordToMp3: Call
  ResumeSoundEngineRecordToMp3: Call
  StartSoundEngineRecordToWAV: Call<[path: string]>
  EndSoundEngineRecordToWAV: Call
  DetectorMp3File: Call<[paths: string]>
  DetectorWavFile: Call<[paths: string]>
}

export interface ScreenRecord extends Observed {
  tolvDataInterface: string
  GetRecordScreenPermission: Call
  StartRecordScreen: Call<[delayOrRecord: string, trans?: string]>
  EndRecordScreen: Call
  ShowVideoWithFrame: Call<[frame: string | object]>
  HiddenVideo: Call
  showBackCameraView: Call<[page: string]>
}

export interface RtcRoomParams {
  uid: string | number
  appId: string
  channel: string
  token: string
  boardRoomUUID: string
  roomObjectId: string
  buildVersion: string
  bmobUserId: string
  nickName?: string
  isVisitor?: 'isVisitor' | 'user'
  language?: string
  type?: 'showPPT'
}
type EnterRoom = Call<[params: RtcRoomParams, callback?: (result: { index: string }) => void]>
export interface VideoRoom {
  show: EnterRoom
  showOnetoN: EnterRoom
  showRecordVideo: EnterRoom
  showMore: EnterRoom
  showMonitor: Call<[params: { uid: string; token: string; channel: string; appId: string }]>
}

export interface PluginTable {
  tolvSoundEngine: SoundEngine
  tolvSoundfontWriteRead: TextFiles
  tolvCryptor: Cipher
  tolvScreenRecord: ScreenRecord
  tolvResourceBundle: ResourceBundle
  rtcsdk: VideoRoom
}

/** Bridges that load a native class by name ask for an object here. It has the calls of both systems. */
export interface Plugins {
  /** A new object; rejects with `missing` when nobody has registered the name. */
  create<N extends keyof PluginTable>(name: N): Promise<PluginTable[N]>
  /** For the whole phone. */
  register<N extends keyof PluginTable>(name: N, make: () => PluginTable[N]): void
}
