const reserved = [1, 2, 3, 4, 5, 6, 7, 8, 9].map((n) => `fieldRsvd${n}`)

// what the first reserved columns of a run hold, here and on the server

/** What was played in which mode, as JSON. */
export const OPERATOR_HISTORY = 'fieldRsvd1'
export const SCORE_NAME = 'fieldRsvd2'
/** The recorded takes, as JSON; `takesOf` reads them. */
export const TAKES = 'fieldRsvd3'

/** What a run could have scored without a mistake, whatever its name says; 0 where nobody knows. */
export const POSSIBLE_SCORE = 'pitchScore'

/** The same of a day's best score, in its summary. */
export const DAY_POSSIBLE = 'fieldRsvd1'

/** The columns of a run behind the ids of piece and teacher. */
const runColumns = (user: 'userId' | 'studentId') => [
  'compositeScore',
  'pitchScore',
  'tempoScore',
  'mistakeTempo',
  'mistakePitch',
  'mistakeDuration',
  'minutiaEndIndex',
  'minutiaStartIndex',
  'trainStartDate',
  'trainTimeBySec',
  'updatedAt',
  user,
  'pitchRecord',
  'scoreRecord',
  'playAudio',
  'pitchRecordUrl',
  'scoreRecordUrl',
  'playAudioUrl',
  'timeStamp',
  'startDateTime',
  'stayTimeBySec',
  ...[1, 2, 3, 4, 5, 6, 7, 8, 9].map((n) => `phase${n}Duration`),
  ...reserved,
]

/**
 * The tables of the phone's database with their columns in order; the first is the key. `querytime` and `createtime`
 * are filled in when a row is inserted.
 */
export const TABLES = {
  /** Practice runs of everyone who practised on this phone. */
  TRAINLIST: ['objectId', 'id', ...runColumns('userId')],
  /** A teacher's copies of students' runs. */
  STUDENTTRAINLIST: ['objectId', 'musicScoreId', 'teacherId', ...runColumns('studentId'), 'querytime'],
  /** One row per user and day. */
  SUMMARYLIST: [
    'objectId',
    'userId',
    'summaryDate',
    'lastTrainScoreName',
    'maxScore',
    'sumMinutia',
    'sumStayTime',
    'sumTrainTime',
    'sumCount',
    'sumSingTime',
    'sumFollowTime',
    'sumPracticeTime',
    'sumEvaluationTime',
    'sumMistakeDuration',
    'sumMistakePitch',
    'sumMistakeTempo',
    'lastTrainUpDateTime',
    'updatedAt',
    ...reserved,
    'querytime',
  ],
  /** Downloaded scores. */
  MUSICLIST: [
    'musicScoreId',
    'musicScoreName',
    'gategoryTag',
    'downLoadUrl',
    'author',
    'gategory1',
    'gategory2',
    'gategory3',
    'gategory4',
    'musicInstrumentEn',
    'musicInstrumentCn',
    'albumId',
    'createDate',
  ],
  /** Cached records by label. */
  SPECIAL_INFO: ['label', 'info', 'createtime'],
  /** Downloaded albums. */
  ALBUMLIST: [
    'albumId',
    'albumName',
    'albumPic',
    'gategoryTag',
    'downLoadUrl',
    'author',
    'gategory1',
    'gategory2',
    'gategory3',
    'createDate',
  ],
}
