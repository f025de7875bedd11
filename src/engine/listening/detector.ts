import { files, plugins, storage, type SoundEngine } from '@/phone'
import { type Frame, readFrame } from './frame'
import { FollowPitchDetect } from './followPitchDetect'

const MICROPHONE = { sampleRate: '48000', nChannel: '1', buffersize: '2048', hopsize: '1024' }
const PITCH_METHODS = { mcomb: '0', yin: '0', schmitt: '0', fcomb: '0', yinfft: '0', yinfast: '1', specacf: '0' }

/**
 * The microphone of a web view: live frames for its note tracker and its hook, recordings of takes and their frame files.
 * What fails rejects with a `PhoneError`.
 */
export class Detector {
  readonly detectorConfig = MICROPHONE
  /** The note tracker; judging is the business of a `soundProcGlobal`. */
  readonly mySoundProcGlobal = new FollowPitchDetect()
  state: 'INIT' | 'STOPPED' | 'DETECTING' = 'INIT'
  /** Gets every frame as a 'pitch-event', after the tracker. */
  detectorEventPipe?: (event: { type: string; value: Frame }) => void
  /** The microphone went away by itself. */
  onLost = () => {}

  private isFollowing = false
  private engine?: Promise<SoundEngine>
  private takePath = ''
  private take: Frame[] = []

  /** All that the microphone needs of the app. What failed before is tried again. */
  load() {
    return (this.engine ??= this.createEngine().catch((error) => {
      this.engine = undefined
      throw error
    }))
  }

  /** Opens the microphone, if it isn't open; resolves when it hears. */
  async init() {
    this.state = 'STOPPED'
    const engine = await this.load()
    await Promise.all([
      engine.StartMicroPhone(JSON.stringify(MICROPHONE)),
      engine.StartPictchDetector(JSON.stringify(PITCH_METHODS)),
      engine.StartVolumeDetector(),
    ])
    return 'init data authority success'
  }

  /** Closes the microphone, even while it is still being opened. */
  async close() {
    if (!this.engine) return
    this.state = 'STOPPED'
    const engine = await this.engine
    await Promise.all([engine.CloseMicroPhone(), engine.StopPictchDetector(), engine.StopVolumeDetector()])
    return 'close data authority success'
  }

  /** Begins the recording of a take. */
  async start() {
    const engine = await this.opened()
    this.state = 'DETECTING'
    this.take = []
    const path = pathOf(`${storage.get('AUDIO_PREFIX')}_${Date.now()}`, 'mp3')
    await engine.StartSoundEngineRecordToMp3(path)
    this.takePath = path
  }

  /**
   * Ends the recording, closes the microphone and answers the sound's path. A take that found no room on the phone is
   * kept: another `stop` tries again.
   */
  async stop() {
    const engine = await this.opened()
    this.state = 'STOPPED'
    const [ended] = await Promise.allSettled([engine.EndSoundEngineRecordToMp3(), engine.CloseMicroPhone()])
    if (ended.status === 'rejected') throw ended.reason
    return this.takePath
  }

  /** Writes the frame file of a take beside its sound, and answers its path. `name` is that of the sound, without ending. */
  async analysisMp3(name: string) {
    const paths = { audioFilename: pathOf(name, 'mp3'), resultFilename: pathOf(name, 'f') }
    await (await this.opened()).DetectorMp3File(JSON.stringify(paths))
    return paths.resultFilename
  }

  /** The frames of the last take as they came, with times like those of its frame file: a full phone may not have that. */
  get heardLive(): Frame[] {
    const begun = this.take[0]?.time ?? 0
    return this.take.map((frame) => ({ ...frame, time: (frame.time - begun) / 1000 }))
  }

  /** The frequency of A4. */
  setHz(frequency: number) {
    this.mySoundProcGlobal.setHz(frequency)
  }

  /** Whether the tracker gets to hear anything. */
  setAbleFollowPitch(on: boolean) {
    this.isFollowing = on
  }

  stopFollowDetecter() {
    this.setAbleFollowPitch(false)
    for (const kind of [1, 2, 3] as const) this.mySoundProcGlobal.UnbindEvent(kind)
  }

  private async createEngine() {
    const engine = await plugins.create('tolvSoundEngine')
    await engine.setEventObserver({
      SoundEngineRealTimeDateCallback: (text) => this.hear(readFrame(text)),
      // it asks for no permission, so this is never an answer
      SoundEngineAuthorityCallback: () => this.onLost(),
    })
    return engine
  }

  private opened() {
    return this.engine ?? Promise.reject(new Error('the detector is not initialised'))
  }

  private hear(frame?: Frame) {
    if (!frame) return
    if (this.state === 'DETECTING') this.take.push(frame)
    if (this.isFollowing) this.mySoundProcGlobal.soundProc_do(frame)
    this.detectorEventPipe?.({ type: 'pitch-event', value: frame })
  }
}

/** A take's files lie side by side. */
const pathOf = (name: string, ending: string) => files.toFullPath(`_documents/${name}.${ending}`)
