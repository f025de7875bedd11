import { reactive, watch } from 'vue'
import type { PageParams } from '@/phone'
import { type CurrentNote, NO_NOTE } from '@/engine/judging/reports'
import type { BottomControl, ChooseRangeInfo, DemoMedia, Snr } from '../controls/events'
import type { Chart } from '../panels/fingering'
import type { ScoreDetail } from '../panels/scoreDetail'
import type { SelectedStep } from './stepDetails'

/** The windows that lie over the page; one at a time. */
export type Modal =
  | ''
  | 'metronome'
  | 'handMode'
  | 'customMelodyAndAccompany'
  | 'judging'
  | 'detect-result'
  | 'RECORD_TIME_LIMIT'
  | 'unheard'
  | 'silent'

/** "INIT": there is nothing to be played yet. */
type ReviewPlay = 'INIT' | 'STOP' | 'PLAYING'

/** What the page shows. */
export interface PageState {
  pageType: PageParams['pageType']
  /** Once the score can be played. */
  pageMenu: boolean
  musicId: string
  musicInstrument: string
  /** Empty where the picture has the title. */
  musicName: string
  /** What is empty of the picture above its first line, as a share of its width. */
  emptyAbove: number
  isTablet: boolean
  demo: DemoMedia
  /** The metre, like "4/4". */
  metroMeter: string
  bottomControl: BottomControl
  chooseRangeInfo: ChooseRangeInfo & { start: number; end: number }
  modal: Modal
  /** Which part of a take is judged already, from 0 to 1. */
  judged: number
  snr: Snr
  currentScoreNoteInfo: CurrentNote
  markOrientation: 'left' | 'right' | 0 | ''
  handPositionData: Chart
  detectResult: ScoreDetail
  review: {
    /** The take itself, and the score as it should sound. */
    review: ReviewPlay
    example: ReviewPlay
    /** A take without verdicts. */
    isRecordAudioMode: boolean
    /** A take without its sound, for which the phone had no room. */
    isSilent?: boolean
    selectStep?: SelectedStep
  }
}

export const newState = (piece: PageParams): PageState =>
  reactive({
    pageType: piece.pageType,
    pageMenu: false,
    musicId: piece.musicId!,
    musicInstrument: piece.musicInstrument,
    musicName: `${piece.musicScoreName} 乐谱加载中···`,
    emptyAbove: 0,
    isTablet: piece.deviceType === 'iPad',
    demo: {
      real_person_image_list: piece.real_person_image_list,
      real_person_audio: piece.real_person_audio,
      real_person_video: piece.real_person_video,
    },
    metroMeter: '4/4',
    bottomControl: {
      mode: 'SELECT_RANGE',
      state: 'INIT',
      modeState: 'STOP',
      countDown: false,
      metro: { bpm: 60, back: true },
      accompany: true,
      handMode: 'all',
      showHand: false,
      songWord: false,
      customMelodyAndAccompany: null,
    },
    chooseRangeInfo: { bottonStuds: 'select-0', start: -1, end: -1 },
    modal: '',
    judged: 0,
    snr: { noiseTh: 0, avgSignalVol: 0 },
    currentScoreNoteInfo: NO_NOTE,
    markOrientation: '',
    handPositionData: { midiPara: [], config: {} },
    detectResult: {
      score: { total: 0, best: 0 },
      count: { pitchError: 0, tempoError: 0, pitchDeviation: 0, unjudged: 0, section: 0 },
      octaves: 0,
    },
    review: { review: 'INIT', example: 'INIT', isRecordAudioMode: false },
  })

/** Opens a window, and resolves when it is closed. */
export function showModal(state: PageState, modal: Modal): Promise<void> {
  state.modal = modal
  return new Promise((resolve) => {
    const stop = watch(
      () => state.modal,
      () => {
        stop()
        resolve()
      },
      { flush: 'sync' },
    )
  })
}
