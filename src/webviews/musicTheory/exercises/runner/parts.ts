/*
 * Ties each type of question to the code that shows it: one loader for the widget and one for the
 * solution. Nothing is imported until a loader is called, so a screen can fetch just what its
 * paper needs. Types that look alike share an entry, and partsOf is the way in for the rest of the
 * app.
 */
import type { TypeCode } from '../../shared/codes'
import type { Load } from '../../shared/loaded'

interface Parts {
  /** What a pupil answers with. */
  widget: Load
  /** The question with the pupil's answer and the right one. */
  solution: Load
}

/**
 * The order of the two matters: loadAhead takes the values in this order and waits for the first
 * one, which has to be the widget of the first question.
 */
const answerWith = (widget: Load, solution: Load): Parts => ({ widget, solution })
/**
 * One object for several types, so its loaders are the same functions everywhere, and a Set of
 * loaders holds them once.
 */
const named = answerWith(
  () => import('../../notation/choice/NotesIdentify.vue'),
  () => import('../../notation/answers/ShowAnswer.vue'),
)
const heard = answerWith(
  () => import('../../notation/choice/ListenIdentify.vue'),
  () => import('../../notation/answers/ShowListenAnswer.vue'),
)
/**
 * Each call makes a new loader for the solution, but importing the same module again gives the one
 * that is already loaded.
 */
const written = (widget: Load) => answerWith(widget, () => import('../../notation/answers/ShowConstructionAnswer.vue'))
const chosen = (widget: Load) => answerWith(widget, () => import('../../notation/answers/MusicalNotationAnswer.vue'))
const tapped = (widget: Load) => answerWith(widget, () => import('../../notation/answers/DictateTempoAnswer.vue'))

const note = written(() => import('../../notation/construction/NoteConstruction.vue'))
const chord = written(() => import('../../notation/construction/ChordConstruction.vue'))
const melody = chosen(() => import('../../notation/choice/MelodyChoice.vue'))
const term = chosen(() => import('../../notation/choice/MusicalNotation.vue'))

/** Comparisons have a page of their own. */
type Asked = Exclude<TypeCode, 'compareintervaIdentify' | 'comparechordIdentify'>

/**
 * The Record type demands an entry for each type in Asked, so a new type code without one doesn't
 * compile.
 */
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
/**
 * A comparison gets an empty object, so its list of loaders is empty too and callers have to
 * expect a missing widget. The cast is needed because the check with "in" doesn't narrow the type.
 */
export const partsOf = (type: TypeCode): Partial<Parts> => (type in PARTS ? PARTS[type as Asked] : {})
