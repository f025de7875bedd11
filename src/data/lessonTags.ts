/** From which a teacher describes a lesson. Rows hold the chosen tags as they stand here. */
export const TEACHER_TAGS = [
  { type: '练习进度', tags: ['部分完成', '全部完成'] },
  { type: '指法(把位)', tags: ['不熟悉', '有不到位的情况', '完全正确'] },
  { type: '音准', tags: ['音准较好', '音准一般', '音不准', '有个别错音', '有较多错音'] },
  { type: '节奏', tags: ['节奏混乱', '有较多错误', '节奏正确'] },
  { type: '速度', tags: ['速度不稳', '速度偏快', '速度偏慢'] },
  { type: '力度及表情记号', tags: ['按照乐谱要求完成', '未按照乐谱要求完成', '有较多遗漏'] },
]

/** From which a student describes the teacher. */
export const STUDENT_TAGS = [
  '有亲和力',
  '很有耐心',
  '教学严格',
  '声音甜美',
  '性格爽朗',
  '富有热情',
  '过分严厉',
  '诙谐有趣',
  '互动性强',
  '死气沉沉',
  '态度敷衍',
  '迟到早退',
]
