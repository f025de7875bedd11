import { pointer, type BandMember, type Relation } from '../../src/data/backend'
import type { Store } from '../backend/store'
import { dayAt } from './days'
import { rowId } from './ids'

const STUDENTS: [student: string, state: Relation['state'], studentNickName?: string][] = [
  ['student001', '1'],
  ['student005', '1', '小北（周三）'],
  ['student006', '2'],
  ['student002', '3'],
]

/** " " is no part: the founder plays in none. */
const PLAYERS: [member: string, partName: string, role: BandMember['role'], studentNickName?: string][] = [
  ['teacher002', ' ', '0'],
  ['teacher001', '长笛', '1'],
  ['student001', '长笛', '2', '小雨 首席'],
  ['student005', '单簧管', '2'],
]

/** The students of 林老师, and the band that 周团长 has founded. */
export function seedRelations(store: Store) {
  STUDENTS.forEach(([student, state, studentNickName], i) =>
    store.create(
      'studentRelationShip',
      {
        teacher: pointer('appUserInfo', 'teacher001'),
        student: pointer('appUserInfo', student),
        state,
        ...(studentNickName && { studentNickName }),
      },
      { objectId: rowId('relation', i + 1), created: dayAt(-90 + i) },
    ),
  )

  const creator = pointer('appUserInfo', 'teacher002')
  const partList = ['长笛', '单簧管', '小号']
  const objectId = 'band000001'
  store.create('bandList', { bandName: '晨曦管乐团', className: '管乐团', partList, creator }, { objectId })
  PLAYERS.forEach(([member, partName, role, studentNickName], i) =>
    store.create(
      'bandUserRelation',
      {
        band: pointer('bandList', objectId),
        member: pointer('appUserInfo', member),
        partName,
        role,
        ...(studentNickName && { studentNickName }),
      },
      { objectId: rowId('player', i + 1), created: dayAt(-80 + i) },
    ),
  )
  // whoever comes by an invitation has read it there
  for (const [member] of PLAYERS) store.update('appUserInfo', member, { knowsBandSees: 'days' })
}
