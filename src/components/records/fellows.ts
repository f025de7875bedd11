/** For who learns with the same teacher, or plays in the same band. */
export const ONLY_TIMES = '彼此只看得到练习的日期和时长。成绩和录音，只给本人和老师看。'
