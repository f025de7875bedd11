import type { TypeCode } from '../../shared/codes'

/** Who a topic is for. */
type Level = 'both' | 'primary' | 'middle'
export interface Part {
  title: string
  mark: string
  /** The way to practise whose colour it takes. */
  tone: 'read' | 'play' | 'sing'
  tiles: [type: TypeCode, title: string, level: Level][]
}

export const TOPICS: Part[] = [
  {
    title: '五线谱学习',
    mark: '认',
    tone: 'read',
    tiles: [
      ['pitchIdentify', '音符', 'primary'],
      ['drawbarline', '节拍', 'primary'],
      ['intervaIdentify', '音程', 'primary'],
      ['keySignatureIdentify', '调式调号', 'both'],
      ['scaleIdentify', '调式音阶', 'both'],
      ['recognitionbeat', '拍号', 'middle'],
      ['tonalityAnalysis', '调性分析', 'middle'],
      ['signaturePic', '五声调式', 'middle'],
      ['chordIdentify', '和弦', 'middle'],
      ['musicalNotation', '术语(初级)', 'primary'],
      ['musicalNotationM', '术语(中级)', 'middle'],
      ['linkselect', '三连音', 'middle'],
    ],
  },
  {
    title: '五线谱构写',
    mark: '写',
    tone: 'play',
    tiles: [
      ['noteconstruction', '音符', 'primary'],
      ['intervalconstruction', '音程', 'primary'],
      ['keysigconstruction', '调式调号', 'both'],
      ['scaleconstruction', '调式音阶', 'both'],
      ['chordconstruction', '和弦', 'middle'],
      ['SingalChordConstruction', '调内和弦', 'middle'],
      ['keyinstepconstruction', '调内音级', 'middle'],
    ],
  },
  {
    title: '练耳',
    mark: '听',
    tone: 'sing',
    tiles: [
      ['compareintervaIdentify', '音程', 'primary'],
      ['dictatetempo', '节奏', 'middle'],
      ['comparechordIdentify', '和弦', 'middle'],
    ],
  },
]
