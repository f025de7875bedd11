import { pause } from '@/data/pause'
import type { TypeCode } from '../../shared/codes'
import type { Load } from '../../shared/loaded'
import type { PaperInfo } from '../../shared/records'

interface Parts {
  /** What a pupil answers with. */
  widget: Load
  /** The question with the pupil's answer and the right one. */
  solution: Load
}

const answerWith = (widget: Load, solution: Load): Parts => ({ widget, solution })
const named = answerWith(
  () => import('../../notation/choice/NotesIdentify.vue'),
  () => import('../../notation/answers/ShowAnswer.vue'),
)
const heard = answerWith(
  () => import('../../notation/choice/ListenIdentify.vue'),
  () => import('../../notation/answers/ShowListenAnswer.vue'),
)
const written = (widget: Load) => answerWith(widget, () => import('../../notation/answers/ShowConstructionAnswer.vue'))
const chosen = (widget: Load) => answerWith(widget, () => import('../../notation/answers/MusicalNotationAnswer.vue'))
const tapped = (widget: Load) => answerWith(widget, () => import('../../notation/answers/DictateTempoAnswer.vue'))

const note = written(() => import('../../notation/construction/NoteConstruction.vue'))
const chord = written(() => import('../../notation/construction/ChordConstruction.vue'))
const melody = chosen(() => import('../../notation/choice/MelodyChoice.vue'))
const term = chosen(() => import('../../notation/choice/MusicalNotation.vue'))

/** Comparisons have a page of their own. */
type Asked = Exclude<TypeCode, 'compareintervaIdentify' | 'comparechordIdentify'>

const PARTS: Record<Asked, Parts> = {
  pitchIdentify: named,
  intervaIdentify: named,
  chordIdentify: named,
  scaleIdentify: named,
  keySignatureIdentify: named,
  listenintervaIdentify: heard,
  listenchordIdentify: heard,
  noteconstruction: note,
  keyinstepconstruction: note,
  intervalconstruction: written(() => import('../../notation/construction/IntervalConstruction.vue')),
  chordconstruction: chord,
  SingalChordConstruction: chord,
  scaleconstruction: written(() => import('../../notation/construction/ScaleConstruction.vue')),
  keysigconstruction: chosen(() => import('../../notation/choice/KeysigConstruction.vue')),
  linkselect: chosen(() => import('../../notation/choice/LinkSelect.vue')),
  signaturePic: chosen(() => import('../../notation/choice/SignaturePic.vue')),
  recognitionbeat: melody,
  tonalityAnalysis: melody,
  musicalNotation: term,
  musicalNotationM: term,
  drawbarline: answerWith(
    () => import('../../notation/rhythm/DrawBarLine.vue'),
    () => import('../../notation/answers/DrawBarLineAnswer.vue'),
  ),
  dictatetempo: tapped(() => import('../../notation/rhythm/DictateTempo.vue')),
  listendictatetempo: tapped(() => import('../../notation/rhythm/ListenDictateTempo.vue')),
  listendictatetempochoice: tapped(() => import('../../notation/rhythm/ListenDictateTempoChoice.vue')),
}
export const partsOf = (type: TypeCode): Partial<Parts> => (type in PARTS ? PARTS[type as Asked] : {})

/** Where a paper leads. */
const SCREENS: Load[] = [
  () => import('./AnswerSheetPage.vue'),
  () => import('../results/ReportPage.vue'),
  () => import('../results/AnswersPage.vue'),
  () => import('../listening/CompareAnswersPage.vue'),
]

const AGAIN = 10_000

/**
 * By a link nothing of the app is on the phone. So whatever can follow the first question is loaded behind it: a line
 * that breaks then stops nobody.
 */
export async function loadAhead(paper: PaperInfo, screens = SCREENS) {
  const parts = new Set(paper.questionList.flatMap(({ type }) => Object.values(partsOf(type))))
  const [first] = parts
  try {
    await first?.()
    // let it be drawn
    await pause(1000)
    await Promise.all([...screens, ...parts].map((load) => load()))
  } catch (error) {
    console.warn('not loaded ahead:', error)
    setTimeout(loadAhead, AGAIN, paper, screens)
  }
}
