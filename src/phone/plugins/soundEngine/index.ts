import { inTurn } from '@/data/inTurn'
import { model } from '../../device/model'
import { phoneError } from '../../error'
import type { Files } from '../../files/contract'
import { loadMicrophone, openMicrophone } from '../../media/microphone'
import { createMp3Encoder, type Mp3Encoder } from '../../media/mp3'
import type { Scope } from '../../scope'
import type { SoundEngine } from '../contract'
import type { Heard } from './ear'
import { compactFrameOf, frameFile, frameOf } from './frames'
import { Listener } from './listener'
import { loadEar, measure } from './measure'
import { TakeRecording } from './recording'
import { createWavEncoder } from './wav'

type Answer = 'tolvDataInterface' | 'tolvDataAudioFile' | 'tolvDataFileAnalysis' | 'tolvDataAuthority'

export const loadHearing = () => Promise.all([loadMicrophone(), loadEar()])

/** Hears, records and measures for one page. Its microphone is its own: another page closes only another one. */
export function soundEngine(scope: Scope, files: Files): SoundEngine {
  let callbacks: Parameters<SoundEngine['setEventObserver']>[0] = {}
  let recording: TakeRecording | undefined
  let lastTake: TakeRecording | undefined
  /** A take that found no room on the phone. The next end tries again; who starts another one has given it up. */
  let unsaved: { path: string; sound: Blob } | undefined
  const on = { pitch: false, volume: false }

  const listener = new Listener(
    (block, heard, time) => {
      recording?.add(block, heard)
      heard.then(
        (heard) => tellFrame(heard, time),
        () => {}, // whoever wants the frames of the recording will hear of it
      )
    },
    () => tellAuthority(false),
  )

  function tell(callback: string, attribute: Answer, answer: object) {
    engine[attribute] = JSON.stringify(answer)
    callbacks[callback]?.(engine[attribute])
  }

  function tellFrame(heard: Heard, time: number) {
    if (!listener.isOpen || !(on.pitch || on.volume)) return
    const frame = model().system === 'iOS' ? compactFrameOf(heard, time, on) : { value: frameOf(heard, time, on) }
    tell('SoundEngineRealTimeDateCallback', 'tolvDataInterface', frame)
  }

  const tellAuthority = (mayHear: boolean) =>
    tell('SoundEngineAuthorityCallback', 'tolvDataAuthority', { value: mayHear ? '1' : '0' })

  async function openMicrophoneForPage() {
    await listener.open()
    if (scope.ended.aborted) listener.end()
  }

  async function startTake(path: string, createEncoder: () => Mp3Encoder) {
    unsaved = undefined
    if (recording) throw phoneError('busy', `still recording ${recording.path}`)
    if (!listener.isOpen) throw phoneError('missing', 'the microphone is closed')
    const encoder = createEncoder()
    // it hears from now on, and tells whether that will be written down
    recording = new TakeRecording(path, encoder)
    try {
      await encoder.ready
    } catch (error) {
      recording = undefined
      encoder.close()
      throw error
    }
  }

  async function endTake() {
    if (recording) {
      lastTake = recording
      recording = undefined
      unsaved = { path: lastTake.path, sound: await lastTake.finish() }
    }
    if (!unsaved) throw phoneError('missing', 'nothing is being recorded')
    const { path, sound } = unsaved
    await files.write(path, sound)
    unsaved = undefined
    tell('SoundEngineAudioFileCallback', 'tolvDataAudioFile', { value: path })
  }

  /** The frames of the last take are known; any other file has to be heard first. */
  async function analyse(paths: string) {
    const { audioFilename, resultFilename } = JSON.parse(paths) as Record<'audioFilename' | 'resultFilename', string>
    const isLastTake = lastTake && files.toAppPath(lastTake.path) === files.toAppPath(audioFilename)
    const heard = isLastTake ? Promise.all(lastTake!.heard) : measure(await files.readBytes(audioFilename))
    await files.write(resultFilename, frameFile(await heard))
    tell('SoundEngineDataFileAnalysisCallback', 'tolvDataFileAnalysis', { value: resultFilename })
  }

  scope.ended.addEventListener('abort', () => {
    callbacks = {}
    listener.end()
    recording?.drop()
  })

  const queue = inTurn()
  const turn = (what: keyof typeof on, state: boolean) => () => queue(async () => void (on[what] = state))
  const startWith = (createEncoder: () => Mp3Encoder) => (path: string) => queue(() => startTake(path, createEncoder))
  const pause = (paused: boolean) => () =>
    queue(async () => {
      if (recording) recording.paused = paused
    })

  const engine: SoundEngine = {
    tolvDataInterface: '',
    tolvDataAudioFile: '',
    tolvDataFileAnalysis: '',
    tolvDataAuthority: '',
    async setEventObserver(given) {
      callbacks = given
    },
    async GetMicphonePermission() {
      const granted = await openMicrophone(() => {}).then(
        (microphone) => (microphone.close(), true),
        () => false,
      )
      tellAuthority(granted)
    },
    StartMicroPhone: () => queue(openMicrophoneForPage),
    CloseMicroPhone: () => queue(async () => listener.close()),
    // nobody asks for any of its methods
    StartOnsetDetector: async () => {},
    StopOnsetDetector: async () => {},
    StartPictchDetector: turn('pitch', true),
    StopPictchDetector: turn('pitch', false),
    StartVolumeDetector: turn('volume', true),
    StopVolumeDetector: turn('volume', false),
    StartSoundEngineRecordToMp3: startWith(createMp3Encoder),
    EndSoundEngineRecordToMp3: () => queue(endTake),
    PauseSoundEngineRecordToMp3: pause(true),
    ResumeSoundEngineRecordToMp3: pause(false),
    StartSoundEngineRecordToWAV: startWith(createWavEncoder),
    EndSoundEngineRecordToWAV: () => queue(endTake),
    DetectorMp3File: (paths) => queue(() => analyse(paths)),
    DetectorWavFile: (paths) => queue(() => analyse(paths)),
  }
  return engine
}
