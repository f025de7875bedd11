import { now } from '@/data/clock'
import { formatDate, getDateRange } from '@/data/dates'
import { calledAs, nameAmong } from '@/data/names'
import type { Row } from '@/data/rows'
import { selectSummaryWithUserId, type SummaryRow } from '@/practice'
import { practiceId, type Practising } from '@/services/relations'

export interface Listed {
  objectId: string
  nickName: string
  avatarUrl: string
  /** What the viewer's side calls the person. */
  studentNickName: string
  /** The relation's row. */
  relationId: string
}
export interface Student extends Listed, Practising {
  /** The newest day of practice. */
  latest?: SummaryRow
  /** For the last seven days, today first. */
  practised: boolean[]
}

export function listed(
  person: Pick<Row<'appUserInfo'>, 'objectId' | 'nickName' | 'avatarUrl' | 'mobilePhoneNumber'>,
  relation: { objectId: string; studentNickName?: string } = { objectId: '' },
): Listed {
  const { objectId, avatarUrl = '' } = person
  const name = calledAs(person)
  const studentNickName = nameAmong(relation.studentNickName) || name
  return { objectId, nickName: name, avatarUrl, studentNickName, relationId: relation.objectId }
}

export function lastWeek(days: Pick<SummaryRow, 'summaryDate'>[]) {
  const today = formatDate(now())
  const ago = new Set(days.map(({ summaryDate }) => getDateRange(summaryDate, today)))
  return Array.from({ length: 7 }, (_, day) => ago.has(day))
}

export async function withPractice(person: Listed & Practising): Promise<Student> {
  const days = await selectSummaryWithUserId(practiceId(person))
  return { ...person, latest: days[0], practised: lastWeek(days) }
}
