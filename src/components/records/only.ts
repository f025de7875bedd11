/** What people read who see a part of somebody's practice, by the `only` of `Practising`. */
export const ONLY = {
  times: '彼此只看得到练习的日期和时长。成绩给老师和乐团的团长、指导看，录音只给老师听。',
  days: '你看得到每天的时长和成绩。每次练习的详情和录音，只给演奏员本人和自己的老师看。',
}
