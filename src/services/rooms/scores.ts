import type { ScoreImage } from '@/data/backend'
import { pageOf } from '@/data/scoreImages'
import { answer, type Changes, get, update } from '../request'
import { ROOM_STATUS } from './rooms'

/** A cloud room, or the lesson room of a camp's member. */
export interface ScoreRoom {
  id: string
  isCamp: boolean
}

async function stored({ id, isCamp }: ScoreRoom): Promise<ScoreImage[]> {
  const row = await (isCamp ? get('campMember', id) : get('musicClassRoom', id))
  if (!row?.objectId) throw new Error('no room came') // the error page of a gateway
  if (!isCamp && row.status === ROOM_STATUS.delete) throw DELETED
  return row.scoreList ?? []
}
/** As the server refuses what is written there. */
const DELETED = { code: 409, error: 'the room is deleted' }

/** `TAKEN`: the room is deleted. */
export const getScores = (room: ScoreRoom) => answer(() => stored(room))

const textOf = (list: (ScoreImage | undefined)[]) =>
  JSON.stringify(list.map((one) => one && [one.src, one.width, one.height, one.scoreRename || '']))
const find = (list: ScoreImage[], { src }: ScoreImage) => list.find((one) => pageOf(one.src) === pageOf(src))
/** Those that aren't in the other list just so. */
const without = (list: ScoreImage[], other: ScoreImage[]) =>
  list.filter((image) => textOf([image]) !== textOf([find(other, image)]))

/** What somebody has changed `before` into, with what others have done to the list meanwhile. */
function merged(list: ScoreImage[], before: ScoreImage[], after: ScoreImage[]): ScoreImage[] {
  const changed = without(after, before)
  const kept = after.flatMap((image) => {
    const there = find(list, image)
    if (!there && find(before, image)) return []
    return there && !changed.includes(image) ? there : image
  })
  return [...kept, ...list.filter((image) => !find(before, image) && !find(after, image))]
}

/** Answers the list as it stands then. */
export const saveScores = (room: ScoreRoom, before: ScoreImage[], after: ScoreImage[]) =>
  answer(async () => {
    const list = await stored(room)
    const next = merged(list, before, after)
    const [added, gone] = [without(next, list), without(list, next)]
    const write = (scoreList: Changes<'campMember'>['scoreList']) =>
      update(room.isCamp ? 'campMember' : 'musicClassRoom', room.id, { scoreList })
    // others may add scores at the same moment; only another order or name needs the whole list
    if (textOf(next) === textOf([...list, ...added])) {
      if (added.length) await write({ __op: 'AddUnique', objects: added })
    } else if (textOf(next) === textOf(list.filter((image) => !gone.includes(image))))
      await write({ __op: 'Remove', objects: gone })
    else await write(next)
    return next
  })
