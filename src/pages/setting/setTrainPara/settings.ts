import { LEVELS, type Settings } from '@/services/practiceSettings'

type Field = keyof Settings
interface Row<F extends Field = Field> {
  field: F
  label: string
  /** What the choice does, where its name doesn't say it. */
  text?: string
  choices: { code: Settings[F]; text: string }[]
}
const row = <F extends Field>(field: F, label: string, ...choices: [code: Settings[F], text: string][]): Row<F> => ({
  field,
  label,
  choices: choices.map(([code, text]) => ({ code, text })),
})

export const ROWS: Row[] = [
  { ...row('rank', '训练难易级别', ...LEVELS), text: '级别越高，音准和节奏越严' },
  { ...row('frequency', '标准音A', ['440HZ', '440HZ'], ['442HZ', '442HZ']), text: '评测按它听音准，钢琴除外' },
  row('cursorMoveType', '光标移动方式', ['jump', '光标跳动'], ['smooth', '平滑移动']),
  { ...row('isCloseRepeat', '处理重复方式', [true, '不重复'], [false, '重复']), text: '反复的段落要不要再奏一遍' },
  { ...row('isScreenProjectionMode', '投屏模式', [true, '开'], [false, '关']), text: '投到大屏时打开，乐谱横着显示' },
]

export const textOf = ({ field, choices }: Row, settings: Settings) =>
  choices.find(({ code }) => code === settings[field])?.text ?? String(settings[field])
