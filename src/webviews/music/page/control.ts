/*
 * Routes taps on the menus, steps tapped in the score and the back key to the parts of the page
 * that do the work. A menu tap goes through `accept`, which drops it during the count-in or while
 * a take is locked and otherwise restarts the idle timer. The back key has its own path, which
 * closes a dialog, stops what plays or leaves through `accept`.
 */
import type { CurrentNote } from '@/engine/judging/reports'
import type { ControlEvent } from '../controls/events'
import { showToast } from './messages'
import type { ModelTone } from './modelTone'
import type { ReviewEvent } from './review'
import { showModal } from './state'
import type { PageParts } from './parts'
import type { Takes } from './takes'
import type { Taps } from './taps'

interface Parts extends PageParts {
  takes: Takes
  taps: Taps
  modelTone: ModelTone
  leave: () => Promise<void>
}

/** Does what the menus, the score and the back key ask for. */
export class Control {
  constructor(private page: Parts) {}

  async accept(tap: ControlEvent) {
    const { state, modes, takes, taps, tapLock, idle, modelTone } = this.page
    if (state.bottomControl.countDown || takes.isLocked) return
    idle.start()
    switch (tap.event) {
      case 'play':
      case 'playLeft':
      case 'playRight':
        return takes.play()
      case 'pause':
        return takes.pause()
      case 'start-record-screen':
        return takes.playAndFilm()
      case 'start-record-audio':
        modes.set('RECORD_AUDIO')
        return takes.play()
      case 'reset':
        return this.reset()
      case 'set-music-mode':
        return modes.set(tap.value)
      case 'chooseRangeInfo':
        tapLock.lock()
        return taps.answerRange(tap.value)
      case 'accompany':
        return modes.toggleAccompany()
      case 'songWord':
        return modes.setSungNames(tap.value)
      case 'set-metro':
        return modes.setMetronome(tap.value)
      case 'showHand':
        state.bottomControl.showHand = tap.value
        return
      case 'handMode':
      case 'customMelodyAndAccompany':
        // The value of the tap is not used; the event's name says which dialog to open.
        return showModal(state, tap.event)
      case 'rhythm':
        return showModal(state, 'metronome')
      case 'toggle-hint':
        return tapLock.lock()
      case 'playModelTone':
        return modelTone.play()
      case 'back':
        return this.page.leave()
    }
  }

  private reset() {
    const { studio, state, modes, tapLock } = this.page
    const { player } = studio
    tapLock.lock()
    player.backToStart()
    // Setting the same mode again has its use: it puts `modeState` back to STOP, clears the
    // current note and refreshes the menus.
    modes.set(state.bottomControl.mode)
    player.selectStartInRange(player.getCurrentPageRange().start, false)
  }

  tapScore(step: number) {
    const { state, review, taps, takes, tapLock } = this.page
    if (tapLock.isLocked || state.bottomControl.countDown || takes.isLocked || step < 0) return
    if (state.bottomControl.state === 'PLAYING' || review.isPlaying) return showToast('选择进度需保证当前为暂停状态')
    if (state.pageType === 'REVIEW') review.selectStep(step)
    else taps.tap(step)
  }

  reviewTake(event: ReviewEvent) {
    // Listening to a take counts as use, so the idle timer starts anew.
    this.page.idle.start()
    return this.page.review.control(event)
  }

  showNote(note: CurrentNote) {
    this.page.state.currentScoreNoteInfo = note
  }

  /** The phone's back key ends what is uppermost. */
  async back() {
    const { state, review } = this.page
    // One press ends one thing: with a dialog open over a running take, the first closes the
    // dialog and the second pauses the take.
    if (state.modal) state.modal = ''
    else if (this.isPractising || review.isPlaying) await this.stop()
    else await this.accept({ event: 'back', value: 'back' })
  }

  /** Ends whatever plays. */
  async stop() {
    const { state, takes, review } = this.page
    // its clicks end with the window
    if (state.modal === 'metronome') state.modal = ''
    if (this.isPractising) await takes.pause()
    else review.stop()
  }

  /**
   * The count-in counts as practising, so the back key stops it; passed on to `accept`, the press
   * would be dropped.
   */
  private get isPractising() {
    const { countDown, state } = this.page.state.bottomControl
    return countDown || state === 'PLAYING'
  }
}
