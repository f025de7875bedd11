/*
 * Holds the state of the noise check page and owns its microphone detector and click player.
 * Frames flow from the detector into the current NoiseCheck, which reports the clicks due and,
 * through finish, the outcome. A success is stored with its date. Both ways out go through leave,
 * which silences the player and closes the microphone before the tuner may open.
 */
import { onMounted, ref, shallowRef } from 'vue'
import { formatDateTime } from '@/data/dates'
import { StandAloneMetroPlayer } from '@/engine/clicks/standAloneMetroPlayer'
import { Detector } from '@/engine/listening/detector'
import { storage, view } from '@/phone'
import { NoiseCheck } from './noiseCheck'
import { showTuner } from './tunerView'

/** The tuner comes up over this page in the meantime. */
const CLOSE_AFTER = 500 // ms

export function useNoiseCheck() {
  const state = shallowRef<'INIT' | 'DETECTING' | 'SUCCESS' | 'FAIL'>('INIT')
  const clicks = ref(0)
  const detecter = new Detector()
  const metroPlayer = new StandAloneMetroPlayer()
  let check: NoiseCheck | undefined

  // Frames that come before the first check or after leaving are dropped.
  detecter.detectorEventPipe = ({ value }) => check?.hear(value)
  onMounted(() => {
    // without a microphone no click is heard, which the check says itself
    detecter.init().catch((error) => console.error('environment check: no microphone', error))
  })

  function finish(firstNoteTick?: number) {
    state.value = firstNoteTick === undefined ? 'FAIL' : 'SUCCESS'
    // Compared with undefined, so a first click at tick 0 would still be a success.
    if (firstNoteTick === undefined) return
    storage.set('ENVIRONMENT_FIRST_NOTE_TICK', { date: formatDateTime(new Date()), firstNoteTick })
  }

  async function startDetect() {
    state.value = 'DETECTING'
    clicks.value = 0
    // A new check for each try, since it keeps its first frame and what it has analysed; the
    // player is used again.
    check = new NoiseCheck(metroPlayer, { progress: (due) => (clicks.value = due), result: finish })
    try {
      // Resolves once the clicks have begun; the outcome comes later through finish.
      await check.start()
    } catch (error) {
      console.error('environment check: no sound', error)
      metroPlayer.stop()
      // Without this the page would stay at DETECTING.
      finish()
    }
  }

  let isLeaving = false
  async function leave() {
    // Set before anything is awaited, so a second tap or the back gesture finds it and returns.
    isLeaving = true
    check = undefined
    metroPlayer.stop()
    detecter.stopFollowDetecter()
    await detecter.close().catch((error) => console.error('microphone did not close:', error))
  }
  function hideView() {
    if (isLeaving) return
    void leave()
    view.close()
  }
  async function toViewPage() {
    if (isLeaving) return
    await leave()
    showTuner()
    setTimeout(() => view.close(), CLOSE_AFTER)
  }
  view.onBack(hideView)

  return { state, clicks, startDetect, toViewPage, hideView }
}
