import type { Album, ChapterItem, MusicScore } from '../../src/data/backend'
import { musicTotal } from '../../src/data/catalogue'
import { MELODIES } from '../../src/data/catalogue/build'
import type { Store } from '../backend/store'
import { rowId } from './ids'
import type { Media } from './media'

const HALF = MELODIES.length / 2

/** Two albums for every instrument: one with chapters, one whose pieces are listed as they are. */
export function seedLibrary(store: Store, media: Media) {
  musicTotal.forEach(({ engName, name }, instrument) => {
    const scores = MELODIES.map((melody, i): MusicScore => {
      const id = `${engName}-album-${i + 1}`
      return {
        musicScoreId: id,
        musicScoreName: melody,
        musicInstrumentEn: engName,
        musicInstrumentCn: name,
        albumId: i < HALF ? `${engName}-chapters` : `${engName}-pieces`,
        gategory1: '传统曲目',
        gategory2: '名曲',
        gategory3: i % 2 ? '进阶' : '初级',
        gategory4: ['', '', '', '', '课堂曲目', '课堂曲目', '舞台曲目', ''][i],
        gategoryTag: '',
        downLoadUrl: '',
        author: '传统曲目',
        ...(i === HALF && {
          realPersonImageList: [`/static/musician/${engName}.png`, media.page(id)],
          real_person_audio: media.voice,
          real_person_video: media.video,
        }),
      }
    })
    scores.forEach((score, i) =>
      store.create('musicScore', score, { objectId: rowId('score', instrument * 10 + i + 1) }),
    )

    const album = (kind: string, albumName: string): Album => ({
      albumId: `${engName}-${kind}`,
      albumName,
      albumPic: `/static/musician/${engName}.png`,
      albumMemo: `写给${name}的传统名曲，由浅入深。`,
      instrumentNameEn: engName,
      gategory1: '传统曲目',
      gategory2: '名曲',
      gategory3: '初级',
      gategoryTag: '',
      downLoadUrl: '',
      author: '传统曲目',
    })
    const chapters = { ...album('chapters', `${name}名曲课堂`), totalListJSON: { chapter: chaptersOf(scores, media) } }
    store.create('album', chapters, { objectId: rowId('album', instrument * 10 + 1) })
    store.create('album', album('pieces', `${name}名曲集`), { objectId: rowId('album', instrument * 10 + 2) })
  })
}

function chaptersOf(scores: MusicScore[], media: Media) {
  const [first, second, third, fourth] = scores.map((score): ChapterItem => ({
    ...score,
    type: 'score',
    title: score.musicScoreName,
  })) as [ChapterItem, ChapterItem, ChapterItem, ChapterItem]
  const pages = (title: string, ...ids: (string | undefined)[]): ChapterItem => ({
    type: 'image',
    title,
    url: ids.map((id) => media.page(id!)),
  })
  const film: ChapterItem = {
    type: 'video',
    title: '示范演奏',
    url: media.video,
    videoMemo: ['先听全曲', '再跟着哼唱'],
  }
  return [
    { title: '热身', section: [{ ...first, pluralType: [film, pages('乐谱图片', first.musicScoreId)] }, second] },
    { title: '演奏', section: [film, third, fourth, pages('全部乐谱', third.musicScoreId, fourth.musicScoreId)] },
  ]
}
