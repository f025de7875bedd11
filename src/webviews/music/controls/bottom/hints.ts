/*
 * Picks the hint for the state the page is in, out of fixed tables. `hintFor` goes from the
 * special case to the general one: range picking first, then a test of one hand, then note-by-note
 * playing, and the text of the mode last.
 */
import type { BottomControl, ChooseRangeInfo, HandMode } from '../events'

interface Hint {
  text: string
  /** Behind the arrow. */
  more?: string
}

const RANGE: Record<ChooseRangeInfo['bottonStuds'], Hint> = {
  'select-0': {
    text: '选择需要练习的乐曲片段。1.请选择练习起始小节。',
    more: '需要整体演奏可以跳过。分段练习是根据老师的要求将乐曲化整为零，重点练习的重要过程。大家可以在乐谱上自由选择需要练习的片段。',
  },
  'select-1': { text: '2.请选择分段练习结束小节' },
  'select-2': { text: '3.请确定选择的区间' },
}

const MODES: Partial<Record<BottomControl['mode'], Hint>> = {
  SINGMODE: {
    text: '跟着伴音唱乐谱。请听好节拍提示。',
    more: '视唱练习是通过演唱乐谱达到提高乐感、改善音准和加速识谱速度的重要手段。大家可以跟着提示音反复演唱。如果对于音名有疑问，可以打开提示字幕。节拍器速度是可以调节的哦。',
  },
  FOLLOW: {
    text: '识谱注意手型和指法，确保正确的音准，不用连奏。',
    more: '根据光标逐个演奏乐音, 熟练掌握指法（把位），演奏出正确的音高，\n不必考虑节奏。错误的演奏提示正确的指法（把位）。',
  },
  PRACTICE: {
    text: '现在进入乐器练习过程。请听好节拍提示。',
    more: '伴音模式：整个练习过程中，可以跟着伴音一起演奏。',
  },
  EVALUATION: { text: '练习辛苦啦。我们来测评一下今天的练习成果吧。' },
}

const FOLLOWING: Hint = { text: '请演奏当前音符，使光标移动' }

/** At the piano one hand is judged, key by key; of several keys at once nobody can tell which was wrong. */
const CHORDS = '目前只支持单音评测，和弦不计分。可以踩踏板。'
/**
 * `all` has no entry, so a test with both hands falls through to the general text of EVALUATION.
 */
const ONE_HAND: Partial<Record<HandMode, Hint>> = {
  left: { text: '这次只评左手，右手可以一起弹。', more: CHORDS },
  right: { text: '这次只评右手，左手可以一起弹。', more: CHORDS },
}

export function hintFor({ mode, state, handMode }: BottomControl, { bottonStuds }: ChooseRangeInfo): Hint | undefined {
  if (mode === 'SELECT_RANGE') return RANGE[bottonStuds]
  if (mode === 'EVALUATION' && ONE_HAND[handMode]) return ONE_HAND[handMode]
  // RECORD_AUDIO has no entry in `MODES`, which makes the answer `undefined`: no hint.
  return mode === 'FOLLOW' && state === 'PLAYING' ? FOLLOWING : MODES[mode]
}
