/*
 * Switches the page between ways to practise and keeps three things in step: the engine, the
 * overlay on the score and `bottomControl`, which the menus show. Metronome and accompaniment are
 * changed in the engine first, and `refresh` then copies its state back. What the user switched is
 * kept apart in `chosen`, so a mode that silences or hides something doesn't forget it.
 */
import type { PlayPattern } from '@/engine/judging/osmdAnalyser'
import { NO_NOTE } from '@/engine/judging/reports'
import type { HandMode, VoiceChoice } from '../controls/events'
import { showToast } from './messages'
import type { PageState } from './state'
import type { Studio } from './studio'

/** The six ways to practise, and what is heard and shown in each. */
export class Modes {
  /** What the user switched stays so from mode to mode. */
  private readonly chosen = { songWord: false, accompany: true, metroBack: true }

  constructor(
    private studio: Studio,
    private state: PageState,
  ) {}

  set(mode: PlayPattern) {
    const { state, chosen } = this
    const { player, analyser } = this.studio
    const control = state.bottomControl
    // This is just a warning: the mode is set all the same, with both hands chosen, too.
    if (state.musicInstrument === 'Piano' && mode === 'EVALUATION')
      showToast(
        control.handMode === 'all' ? '请先选择左右手势再开始评测,目前只支持单音评测' : '钢琴目前只支持单音评测',
        3000,
      )

    player.mirkScoreUI!.hideMark('cursor')
    if (mode !== 'FOLLOW' && mode !== 'SELECT_RANGE') {
      const isAccompanied = mode === 'SINGMODE' || mode === 'PRACTICE'
      player.mainEngine.control.metronome = chosen.metroBack
      // In EVALUATION the accompaniment is off whatever was chosen; back in PRACTICE
      // `chosen.accompany` applies again.
      player.mainEngine.control.accompany = isAccompanied && chosen.accompany
      player.drawPlayRangeInPlay(player.playRange)
    }
    if (mode === 'SELECT_RANGE') {
      // who goes on without a choice plays the whole piece
      player.clearAreaRange()
      state.chooseRangeInfo = { bottonStuds: 'select-0', start: -1, end: -1 }
    }
    // Turned on while singing, the names vanish in PRACTICE and return with SINGMODE, since
    // `chosen` isn't touched here.
    this.showSungNames(mode === 'SINGMODE' && chosen.songWord)

    control.modeState = 'STOP'
    // Has to come before `refresh`, which asks the analyser for the mode and writes it to the
    // menus.
    analyser.setAnalysisMode(mode)
    state.currentScoreNoteInfo = NO_NOTE
    this.refresh()
  }

  /** Lets the menus show how things stand. */
  refresh() {
    const { player, analyser } = this.studio
    const { metro, state, accompany } = player.getCurrentStateFromEngine()
    const mode = analyser.analysisMode
    Object.assign(this.state.bottomControl, {
      metro,
      accompany,
      mode,
      countDown: false,
      state: mode === 'FOLLOW' ? player.followState : state,
    })
  }

  // what the user switches

  toggleAccompany() {
    const { player } = this.studio
    player.toggleAbleAccompany('accompany')
    // Read back from the engine, which did the toggling.
    this.chosen.accompany = player.mainEngine.control.accompany
    this.refresh()
  }

  setMetronome({ bpm, back }: { bpm: number; back: boolean }) {
    const { player } = this.studio
    player.setBpm(bpm)
    player.mainEngine.control.metronome = back
    this.chosen.metroBack = back
    this.refresh()
  }

  setSungNames(on: boolean) {
    this.chosen.songWord = on
    this.showSungNames(on)
  }

  private showSungNames(on: boolean) {
    const overlay = this.studio.player.mirkScoreUI!
    this.state.bottomControl.songWord = on
    if (on) overlay.drawSingPitch()
    else overlay.clearSingPitch()
  }

  setHand(hand: HandMode) {
    const { player } = this.studio
    this.state.bottomControl.handMode = hand
    player.mirkScoreUI!.changePianoHandMode({ type: hand })
    player.mainEngine.scheduler!.playVoiceType = hand
    if (this.state.bottomControl.songWord) this.showSungNames(true)
  }

  setVoice(voice: VoiceChoice) {
    const { bottomControl } = this.state
    bottomControl.customMelodyAndAccompany = voice
    this.studio.player.mainEngine.scheduler!.playVoiceType = voice
    // Toggles when the two disagree: accompaniment on with `none` goes off, off with `melody` goes
    // on; on with `all` stays as it is.
    if (bottomControl.accompany === (voice === 'none')) this.toggleAccompany()
  }

  /** Says so when the phone gives no sound; singing needs none of the page's. */
  async checkSound() {
    // without an audio context there is nothing to be asked
    const { isValid } = await this.studio.sounds.isValidAudioContext().catch(() => ({ isValid: false }))
    // A check that fails with an error counts as no sound, so the user still gets the message and
    // ends up in SINGMODE.
    if (isValid) return
    showToast('播放失败，请尝试重启设备试试')
    this.set('SINGMODE')
  }
}
