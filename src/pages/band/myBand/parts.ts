import type { Band } from '@/data/backend'
import { classList } from '@/data/bands'
import { WEB_HOST } from '@/data/config'
import { calledAs, nameAmong } from '@/data/names'
import type { BandPerson } from '@/services/bands'

const TILES = 5

const tileOf = ({ objectId, role, studentNickName, member }: BandPerson) => ({
  relationId: objectId,
  role,
  pic: member.avatarUrl,
  name: nameAmong(studentNickName) || calledAs(member),
})
export type Tile = ReturnType<typeof tileOf>
export interface Part {
  partName: string
  /** Of all its members; the tiles are the first few. */
  count: number
  tiles: Tile[]
}

/** As the class of the band has them, then what it doesn't name: a band lists its parts as they were added. */
function inOrder({ className, partList }: Pick<Band, 'className' | 'partList'>) {
  const named = classList.find((one) => one.className === className)?.partList ?? []
  return [...named.filter((part) => partList.includes(part)), ...partList.filter((part) => !named.includes(part))]
}

/** The creator sees every part and needs a place for inviting, everybody else those with members. */
export const partsOf = (
  band: Pick<Band, 'className' | 'partList'>,
  members: BandPerson[],
  isCreator: boolean,
): Part[] =>
  inOrder(band)
    .map((partName) => {
      const own = members.filter((member) => member.partName === partName)
      return { partName, count: own.length, tiles: own.slice(0, isCreator ? TILES - 1 : TILES).map(tileOf) }
    })
    .filter(({ count }) => isCreator || count)

/** What the share dialog shows and sends. */
export function invitationOf(bandId: string, bandUserId: string, partName: string, role: '1' | '2') {
  const what = role === '1' ? '指导' : '演奏员'
  return {
    shareMemoWX: `邀请你成为我的乐队${what}`,
    shareMemoUI: `转发到微信，添加他成为你的乐队${what}`,
    shareLink: `${WEB_HOST}/musicTOLV/bandRelation?para=${JSON.stringify({ bandId, bandUserId, partName, role })}`,
    shareImgUrl: '/static/band/noBand.png',
  }
}
