import type { TableName } from '../../src/data/backend'
import { calledAs } from '../../src/data/names'
import { NAMES } from '../backend/looking'
import type { Row, Store } from '../backend/store'
import { TABLE_NAMES, tableName } from '../backend/tables'
import { isPointer, type Fields } from '../backend/values'

/** The app's, and what people have written into a page of the server for the staff to read. */
export type DeskTable = TableName | '_SignUp'
export const deskTable = (name: unknown): DeskTable => (name === '_SignUp' ? name : tableName(name))

export const TITLES: Record<DeskTable, [group: string, title: string]> = {
  _User: ['用户', '登录账号'],
  appUserInfo: ['用户', '用户资料'],
  musicRefererInfo: ['用户', '自我介绍'],
  studentRelationShip: ['用户', '师生关系'],
  bandList: ['用户', '乐团'],
  bandUserRelation: ['用户', '乐团成员'],
  musicCamp: ['训练营', '训练营'],
  campMember: ['训练营', '营员'],
  musicCampUserInfo: ['训练营', '营内资料与简历'],
  course: ['训练营', '课程'],
  selectedCourse: ['训练营', '选课与课次'],
  musicClassOrder: ['训练营', '订单'],
  auditionClass: ['训练营', '试听与推荐'],
  appointmentLesson: ['上课', '课时'],
  lessonRecord: ['上课', '上课记录'],
  lessonRating: ['上课', '学生评价'],
  lessonLog: ['上课', '进出教室'],
  musicTask: ['上课', '作业与活动'],
  musicTaskAnswer: ['上课', '打卡与通知'],
  _SignUp: ['上课', '活动报名'],
  musicClassUser: ['云琴房', '琴房用户'],
  musicClassRoom: ['云琴房', '琴房'],
  markRoomRelation: ['云琴房', '加入的琴房'],
  musicTrain: ['练习', '练习记录'],
  SummaryList: ['练习', '每日汇总'],
  musicScore: ['内容', '曲谱'],
  album: ['内容', '专辑'],
  campMusicScore: ['内容', '训练营曲谱'],
  findPageData: ['内容', '系列课程'],
  version: ['内容', '发现页'],
  userApplication: ['乐理', '乐理账号'],
  yueliRecord: ['乐理', '答卷'],
  shareData: ['乐理', '每日一题'],
  dayTrainAnswerList: ['乐理', '每日一题作答'],
}

/** Of any table, so by the column's name only. */
export type AnyRow = Row & Fields

/** What people would call a row. Those that only join others are named by these: "小雨 · 长笛一对一陪练". */
export function nameOf(store: Store, row: Fields, depth = 0): string {
  const own = NAMES.map((column) => row[column]).find((value) => typeof value === 'string' && value.trim())
  if (own) return String(own)
  if (row.mobilePhoneNumber) return calledAs(row)
  const joined = Object.values(row).flatMap((value) => {
    const target = depth < 2 && targetOf(store, value)
    return target ? [nameOf(store, target, depth + 1)] : []
  })
  return joined.filter(Boolean).slice(0, 2).join(' · ')
}

export function targetOf(store: Store, value: unknown): AnyRow | undefined {
  return isPointer(value) ? (store.get(value.className, value.objectId) as AnyRow | undefined) : undefined
}

/** How many rows of each table speak of this one. */
export const mentionsOf = (store: Store, id: string): [TableName, number][] =>
  TABLE_NAMES.map((table): [TableName, number] => [table, store.mentions(table, id)]).filter(([, count]) => count)
