import { computed, onMounted, shallowRef } from 'vue'
import { device, storage, view } from '@/phone'
import { PitchFollower } from '@/engine/listening/pitchFollower'

/** What stands under `metroType` in the launchers' record, and what the instrument makes of it. */
type ToolMode = 'metro' | 'follow-pitch' | 'tuner-mode' | 'violin-mode' | 'guita-mode'

const TITLES: Record<ToolMode, string> = {
  metro: '节拍器',
  'follow-pitch': '测音器',
  'tuner-mode': '校音器',
  'violin-mode': '校音器',
  'guita-mode': '校音器',
}

/** The page leaves its microphone time to close. */
const CLOSE_AFTER = 500 // ms

interface Tool {
  /** The modes that the page can be in. */
  modes: readonly ToolMode[]
  /** A mode for the instrument, if that has one of its own. */
  modeFor?: (instrument: string) => ToolMode | undefined
  /** Takes every reading: a MIDI note with a fraction, 0 for silence. */
  changePitch: (reading: number) => void
  stop?: () => void
}

/** A practice tool on a page of its own: which one it is, the microphone behind it, and the way out. */
export function useTool({ modes, modeFor, changePitch, stop }: Tool) {
  const params = storage.get('HYBRID_TUNNER_PARAMS')
  const instrument = params?.instrument ?? ''
  const wanted = modeFor?.(instrument) ?? params?.metroType
  const mode = shallowRef(modes.find((mode) => mode === wanted))
  const title = computed(() => (mode.value ? TITLES[mode.value] : ''))

  const follower = new PitchFollower(changePitch)
  // the tool has to be there before it can show what is heard
  onMounted(async () => {
    device.keepAwake(true)
    // a tuner that hears nothing would go on showing its first verdict
    if (mode.value && mode.value !== 'metro' && !(await follower.start())) hideView()
  })

  let isLeaving = false
  function hideView() {
    if (isLeaving) return
    isLeaving = true
    stop?.()
    void follower.end()
    mode.value = undefined
    setTimeout(() => view.close(), CLOSE_AFTER)
  }
  view.onBack(hideView)

  return { mode, title, instrument, hideView, setStandardHz: (frequency: number) => follower.setHz(frequency) }
}
