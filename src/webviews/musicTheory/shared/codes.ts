/** All that is known of a type of question but its questions, widget and answer view. */
interface Kind {
  /** The title of its papers. */
  topic: string
  /** The content of an answer that nobody has given yet. */
  empty: '' | [] | Record<string, never>
  /** In `exercises/bank/`: the file and the function that make its questions. */
  bank: string
  /** In `notation/`: what the pupil answers with. Comparisons have a page of their own. */
  widget?: string
  /** In `notation/answers/`: question, answer and solution. */
  answerView?: string
  /** Read with the phone held sideways. */
  isTurned?: true
  /** Its answer is written at every tap; the others are asked for theirs. */
  isWrittenAtOnce?: true
  /** A paper has no more questions than these. */
  most?: number
}

const IDENTIFY = { widget: 'choice/NotesIdentify', answerView: 'ShowAnswer', isWrittenAtOnce: true } as const
const LISTEN = { widget: 'choice/ListenIdentify', answerView: 'ShowListenAnswer' } as const
const WRITE = { answerView: 'ShowConstructionAnswer' } as const
const CHOOSE = { answerView: 'MusicalNotationAnswer' } as const
const RHYTHM = { bank: 'createdictateTempoQuestion', isTurned: true, most: 3 } as const

const KINDS = {
  linkselect: {
    ...CHOOSE,
    topic: '三连音训练',
    empty: '',
    bank: 'createlinkQuestion',
    widget: 'choice/LinkSelect',
  },
  signaturePic: {
    ...CHOOSE,
    topic: '调式训练',
    empty: [],
    bank: 'createMusicalNotationQuestion',
    widget: 'choice/SignaturePic',
  },
  recognitionbeat: {
    ...CHOOSE,
    topic: '节拍号',
    empty: '',
    bank: 'createrecognitionbeatQuestion',
    widget: 'choice/MelodyChoice',
  },
  tonalityAnalysis: {
    ...CHOOSE,
    topic: '调性分析',
    empty: '',
    bank: 'createtonalityAnalysisQuestion',
    widget: 'choice/MelodyChoice',
  },
  SingalChordConstruction: {
    ...WRITE,
    topic: '调內和弦构建',
    empty: [],
    bank: 'createkeyInStepQuestion',
    widget: 'construction/ChordConstruction',
  },
  keyinstepconstruction: {
    ...WRITE,
    topic: '调內音级构建',
    empty: [],
    bank: 'createkeyInStepQuestion',
    widget: 'construction/NoteConstruction',
  },
  noteconstruction: {
    ...WRITE,
    topic: '音符构建',
    empty: [],
    bank: 'createPitchQuestion',
    widget: 'construction/NoteConstruction',
  },
  pitchIdentify: { ...IDENTIFY, topic: '音符辨认', empty: [], bank: 'createPitchQuestion' },
  chordconstruction: {
    ...WRITE,
    topic: '和弦构建',
    empty: [],
    bank: 'createChordQuestion',
    widget: 'construction/ChordConstruction',
  },
  chordIdentify: { ...IDENTIFY, topic: '和弦辨认', empty: '', bank: 'createChordQuestion' },
  listenchordIdentify: { ...LISTEN, topic: '和弦辨别', empty: '', bank: 'createChordQuestion' },
  comparechordIdentify: { topic: '和弦辨别', empty: '', bank: 'createChordQuestion' },
  intervalconstruction: {
    ...WRITE,
    topic: '音程构建',
    empty: [],
    bank: 'createIntervalQuestion',
    widget: 'construction/IntervalConstruction',
  },
  intervaIdentify: { ...IDENTIFY, topic: '音程辨认', empty: '', bank: 'createIntervalQuestion' },
  listenintervaIdentify: { ...LISTEN, topic: '音程辨认', empty: '', bank: 'createIntervalQuestion' },
  compareintervaIdentify: { topic: '音程对比', empty: '', bank: 'createIntervalQuestion' },
  scaleconstruction: {
    ...WRITE,
    topic: '音阶构建',
    empty: {},
    bank: 'createScaleQuestion',
    widget: 'construction/ScaleConstruction',
  },
  scaleIdentify: { ...IDENTIFY, topic: '音阶辨认', empty: {}, bank: 'createScaleQuestion' },
  keysigconstruction: {
    ...CHOOSE,
    topic: '调号构建',
    empty: '',
    bank: 'createkeySignatureQuestion',
    widget: 'choice/KeysigConstruction',
  },
  keySignatureIdentify: { ...IDENTIFY, topic: '调式辨认', empty: '', bank: 'createkeySignatureQuestion' },
  dictatetempo: {
    ...RHYTHM,
    topic: '听写节奏',
    empty: [],
    widget: 'rhythm/DictateTempo',
    answerView: 'DictateTempoAnswer',
  },
  listendictatetempo: {
    ...RHYTHM,
    topic: '听写节奏',
    empty: '',
    widget: 'rhythm/ListenDictateTempo',
    answerView: 'DictateTempoAnswer',
  },
  listendictatetempochoice: {
    ...RHYTHM,
    topic: '听选节奏',
    empty: '',
    widget: 'rhythm/ListenDictateTempoChoice',
    answerView: 'DictateTempoAnswer',
  },
  drawbarline: {
    topic: '画小节线',
    empty: [],
    bank: 'createdrawBarLineQuestion',
    widget: 'rhythm/DrawBarLine',
    answerView: 'DrawBarLineAnswer',
    isTurned: true,
    most: 3,
  },
  musicalNotation: {
    ...CHOOSE,
    topic: '音乐术语(初)',
    empty: '',
    bank: 'createMusicalNotationQuestion',
    widget: 'choice/MusicalNotation',
  },
  musicalNotationM: {
    ...CHOOSE,
    topic: '音乐术语(中)',
    empty: '',
    bank: 'createMusicalNotationQuestion',
    widget: 'choice/MusicalNotation',
  },
} satisfies Record<string, Kind>

export type TypeCode = keyof typeof KINDS

export const kinds: Record<TypeCode, Kind> = KINDS
