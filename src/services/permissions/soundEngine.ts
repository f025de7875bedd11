import { parseJSONStr } from '@/data/values'
import { plugins } from '@/phone'

/** Lets the sound engine ask for the microphone, as iPhones and iPads do. */
export async function getAudioPermissionActive(): Promise<void> {
  const engine = await plugins.create('tolvSoundEngine')
  const granted = await new Promise((answer) => {
    void engine.setEventObserver({
      SoundEngineAuthorityCallback: (text) => answer(Number(parseJSONStr<{ value?: string }>(text).value) === 1),
    })
    engine.GetMicphonePermission().catch(() => answer(false))
  })
  if (!granted) throw undefined
}
