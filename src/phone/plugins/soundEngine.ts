import { absent } from '../absent'
import { openMicrophone } from '../media/microphone'
import type { SoundEngine } from './contract'

/** Asks for the microphone. It does not listen yet: its other calls reject with `missing`. */
export function soundEngine(): SoundEngine {
  let callbacks: Parameters<SoundEngine['setEventObserver']>[0] = {}
  const engine = absent<SoundEngine & { then: undefined }>('tolvSoundEngine', {
    then: undefined, // or `await` would take the object for a promise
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
      engine.tolvDataAuthority = JSON.stringify({ value: granted ? '1' : '0' })
      callbacks.SoundEngineAuthorityCallback?.(engine.tolvDataAuthority)
    },
  })
  return engine
}
