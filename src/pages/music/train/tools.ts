import { agreesToListen, getAudioAuthorityWithPermissionHint, PRACTICE_HINT } from '@/services/permissions'
import { toMetronome, toTuner } from '@/services/webviews'

/** It listens to nobody, so nobody is asked for the microphone. */
export const openMetronome = toMetronome

export async function openTuner() {
  if (!(await agreesToListen('是使用校音器时需要使用麦克风进行录音'))) return
  try {
    await getAudioAuthorityWithPermissionHint(PRACTICE_HINT)
  } catch (refusal) {
    return console.info('microphone refused: ', refusal)
  }
  await toTuner()
}
