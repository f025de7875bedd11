import { agreesToListen, getAudioAuthorityWithPermissionHint, PRACTICE_HINT } from '@/services/permissions'
import { toMetronome, toTuner } from '@/services/webviews'

async function openTool(open: () => unknown) {
  try {
    await getAudioAuthorityWithPermissionHint(PRACTICE_HINT)
  } catch (refusal) {
    return console.info('microphone refused: ', refusal)
  }
  await open()
}

export const openMetronome = () => openTool(toMetronome)

export async function openTuner() {
  if (await agreesToListen('是使用校音器时需要使用麦克风进行录音')) await openTool(toTuner)
}
