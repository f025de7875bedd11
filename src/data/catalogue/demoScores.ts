import { musicTotal } from './instruments'
import { pieceOf } from './pieces'

export interface DemoScoreConfig {
  packageVer: number
  date: string
  scoreJson: {
    name: string
    engName: string
    capName: string
    demoScore: { musicScoreId: string; musicName: string }
  }[]
}

const FIRST = 'sy-1-1-1'
const OTHERS: Record<string, string> = {
  Viola: 'sy-2-1-1',
  Contrabass: 'sy-2-1-1',
  Trombone: 'syx-1-1-1',
  // a cloud score
  ClassicalGuitar: 'qkyq-etjt-38',
}

/** The built-in demonstration pieces, for as long as the score store has not sent others. */
export const demoScoreConfig: DemoScoreConfig = {
  packageVer: 1,
  date: '2020-09-01 13:00:00',
  scoreJson: musicTotal.map(({ name, engName, capName }) => {
    const musicScoreId = `${engName}-${OTHERS[engName] ?? FIRST}`
    return { name, engName, capName, demoScore: { musicScoreId, musicName: pieceOf(musicScoreId)?.name ?? '练习曲38' } }
  }),
}
