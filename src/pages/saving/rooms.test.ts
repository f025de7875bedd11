import { expect, it } from 'vitest'
import type { ScoreImage } from '@/data/backend'
import { get } from '@/services/request'
import { saveScores } from '@/services/rooms'
import { holdOnEveryLine, type Road } from '@/services/testing/savingRoads'
import { type CampWorld, testCamps } from '@/services/testing/testCamps'
import { useSaving } from '@/ui'
import { useScoreImages } from '../musicClassRoom/manageMusicScore/useScoreImages'

const { camp } = testCamps()
const score = (name: string): ScoreImage => ({
  src: `https://media.example/${name}.jpg?x-oss-process=image/auto-orient,1`,
  width: 600,
  height: 800,
  scoreRename: name,
})
const [one, two, three] = ['一', '二', '三'].map(score) as [ScoreImage, ScoreImage, ScoreImage]
const roomOf = ({ member }: CampWorld) => ({ id: member, isCamp: true })
const scoresOf = async ({ member }: CampWorld) => (await get('campMember', member)).scoreList ?? []

/** The pupil's own room, in which two scores lie. */
async function begin() {
  const made = await camp('pupil')
  await saveScores(roomOf(made.world), [], [one, two])
  return made
}
const road = (open: Road<CampWorld>['open'], isDone: (scores: ScoreImage[]) => boolean): Road<CampWorld> => ({
  begin,
  open,
  left: async (world) => [{ scores: await scoresOf(world) }],
  isSeen: async (world) => isDone(await scoresOf(world)),
})

holdOnEveryLine({
  'a new score': road(
    async (world) =>
      useSaving({
        write: () => saveScores(roomOf(world), [one, two], [one, two, three]),
        done: '',
        failed: '',
      }),
    ({ length }) => length === 3,
  ),
  'a score that is turned, named and moved': road(
    async (world) => {
      const { load, move, rename, rotate, save } = useScoreImages(() => roomOf(world))
      await load()
      rotate(0)
      rename(0, '甲')
      move(0, 1)
      return save
    },
    ([, last]) => last?.scoreRename === '甲',
  ),
})

it('keeps what two people do to the scores of one room at once, with the names', async () => {
  const { world, phone, token } = await begin()
  phone.token = token
  const room = roomOf(world)
  const added = [score('四'), three].map((image) => saveScores(room, [one, two], [one, two, image]))
  await Promise.all(added)
  expect((await scoresOf(world)).map(({ scoreRename }) => scoreRename).sort()).toEqual(['一', '三', '二', '四'])
  // of the two that came meanwhile this page doesn't know
  await saveScores(room, [one, two], [{ ...two, scoreRename: '乙' }])
  expect((await scoresOf(world)).map(({ scoreRename }) => scoreRename).sort()).toEqual(['三', '乙', '四'])
})
