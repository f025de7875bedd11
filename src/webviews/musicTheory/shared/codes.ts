/** What is known of a type of question. */
interface Kind {
  /** The title of its papers. */
  topic: string
  /** The content of an answer that nobody has given yet. */
  empty: '' | [] | Record<string, never>
  /** In `exercises/bank/`: the file and the function that make its questions. */
  bank: string
  /** Read with the phone held sideways. */
  isTurned?: true
  /** The topic whose menu for the ear leads to it, and which counts its answers. */
  under?: string
  /** A paper has no more questions than these. */
  most?: number
}

const RHYTHM = { bank: 'createdictateTempoQuestion', isTurned: true, most: 3 } as const

const KINDS = {
  linkselect: { topic: '三连音训练', empty: '', bank: 'createlinkQuestion', most: 5 },
  signaturePic: { topic: '调式训练', empty: [], bank: 'createMusicalNotationQuestion' },
  recognitionbeat: { topic: '节拍号', empty: '', bank: 'createrecognitionbeatQuestion' },
  tonalityAnalysis: { topic: '调性分析', empty: '', bank: 'createtonalityAnalysisQuestion' },
  SingalChordConstruction: { topic: '调内和弦构建', empty: [], bank: 'createkeyInStepQuestion' },
  keyinstepconstruction: { topic: '调内音级构建', empty: [], bank: 'createkeyInStepQuestion' },
  noteconstruction: { topic: '音符构建', empty: [], bank: 'createPitchQuestion' },
  pitchIdentify: { topic: '音符辨认', empty: [], bank: 'createPitchQuestion' },
  chordconstruction: { topic: '和弦构建', empty: [], bank: 'createChordQuestion' },
  chordIdentify: { topic: '和弦辨认', empty: '', bank: 'createChordQuestion' },
  listenchordIdentify: { topic: '和弦辨别', empty: '', bank: 'createChordQuestion', under: 'comparechordIdentify' },
  comparechordIdentify: { topic: '和弦辨别', empty: '', bank: 'createChordQuestion' },
  intervalconstruction: { topic: '音程构建', empty: [], bank: 'createIntervalQuestion' },
  intervaIdentify: { topic: '音程辨认', empty: '', bank: 'createIntervalQuestion' },
  listenintervaIdentify: {
    topic: '音程辨认',
    empty: '',
    bank: 'createIntervalQuestion',
    under: 'compareintervaIdentify',
  },
  compareintervaIdentify: { topic: '音程对比', empty: '', bank: 'createIntervalQuestion' },
  scaleconstruction: { topic: '音阶构建', empty: {}, bank: 'createScaleQuestion' },
  scaleIdentify: { topic: '音阶辨认', empty: {}, bank: 'createScaleQuestion' },
  keysigconstruction: { topic: '调号构建', empty: '', bank: 'createkeySignatureQuestion' },
  keySignatureIdentify: { topic: '调式辨认', empty: '', bank: 'createkeySignatureQuestion' },
  dictatetempo: { ...RHYTHM, topic: '听写节奏', empty: [] },
  listendictatetempo: { ...RHYTHM, topic: '听写节奏', empty: '', under: 'dictatetempo' },
  listendictatetempochoice: { ...RHYTHM, topic: '听选节奏', empty: '', under: 'dictatetempo' },
  drawbarline: {
    topic: '画小节线',
    empty: [],
    bank: 'createdrawBarLineQuestion',
    isTurned: true,
    most: 3,
  },
  musicalNotation: { topic: '音乐术语(初)', empty: '', bank: 'createMusicalNotationQuestion' },
  musicalNotationM: { topic: '音乐术语(中)', empty: '', bank: 'createMusicalNotationQuestion' },
} satisfies Record<string, Kind>

export type TypeCode = keyof typeof KINDS

export const kinds: Record<TypeCode, Kind> = KINDS
