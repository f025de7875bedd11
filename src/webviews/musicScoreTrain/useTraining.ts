import { onMounted } from 'vue'
import type { BasicTrainLevel } from '@/data/basicTrain'
import type { ScoreFile } from '@/data/score'
import { TolvSoundFont } from '@/engine/sounds/tolvSoundFont'
import { BREATH } from '@/engine/sounds/requests'
import { device, dialogs, view } from '@/phone'
import { MirkScoreUI } from '@/webviews/shared/overlay/mirkScoreUI'
import { MusicScoreRecord } from './musicScoreRecord'

/** A level with all that plays it. `show` puts a picture of music on the page. */
export function useTraining(
  level: BasicTrainLevel,
  scores: ScoreFile[],
  show: (picture: string, version: string) => Promise<void>,
) {
  const record = new MusicScoreRecord(level, scores, {
    makeInstrument: () => new TolvSoundFont([BREATH]),
    makeOverlay: (score) => new MirkScoreUI(score),
    show: ({ svg, score }) => show(svg!, score.version),
    onSilence: () => dialogs.toast('播放失败，请尝试重启设备试试'),
  })

  /** Stops what runs; when nothing runs, it leaves. */
  function back() {
    const { phase } = record.state
    if (phase === 'ready' || phase === 'done') view.close()
    else record.pause()
  }
  view.onBack(back)

  // a call comes in, or another app: nobody plays on
  document.addEventListener('visibilitychange', () => document.hidden && record.pause())
  device.keepAwake(true)
  onMounted(async () => {
    await record.open(0)
    await record.loadInstrument().catch(() => {
      void dialogs.modal({ content: 'No web audio support in this browser!', showCancel: false })
    })
  })
  return { record, back }
}
