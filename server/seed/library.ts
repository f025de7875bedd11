import type { Album, ChapterItem, MusicScore } from '../../src/data/backend'
import { musicTotal } from '../../src/data/catalogue'
import { MELODIES, SONGS } from '../../src/data/catalogue/build'
import type { Store } from '../backend/store'
import { rowId } from './ids'
import type { Media } from './media'

const HALF = MELODIES.length / 2

type Instrument = (typeof musicTotal)[number]

/** Two albums for every instrument: one with chapters, one whose pieces are listed as they are. */
export function seedLibrary(store: Store, media: Media) {
  musicTotal.forEach((instrument, no) => {
    const { engName, name } = instrument
    const scores = MELODIES.map((melody, i): MusicScore => {
      const score = scoreOf(instrument, i + 1, melody, i < HALF ? 'chapters' : 'pieces')
      return {
        ...score,
        gategory2: '名曲',
        gategory3: i % 2 ? '进阶' : '初级',
        gategory4: ['', '', '', '', '课堂曲目', '课堂曲目', '舞台曲目', ''][i],
        ...(i === HALF && {
          realPersonImageList: [`/static/musician/${engName}.png`, media.page(score.musicScoreId)],
          real_person_audio: media.voice,
          real_person_video: media.video,
        }),
      }
    })
    scores.forEach((score, i) => store.create('musicScore', score, { objectId: rowId('score', no * 10 + i + 1) }))

    const memo = `写给${name}的传统名曲，由浅入深。`
    const album = (kind: string, title: string) => ({ ...albumOf(instrument, kind, title, memo), gategory2: '名曲' })
    const chapters = { ...album('chapters', '名曲课堂'), totalListJSON: { chapter: chaptersOf(scores, media) } }
    store.create('album', chapters, { objectId: rowId('album', no * 10 + 1) })
    store.create('album', album('pieces', '名曲集'), { objectId: rowId('album', no * 10 + 2) })
  })
}

const OWN = { gategory1: '练习曲目', gategory2: '小曲', author: 'Vexa陪练' }

/** A third album: rests, ties and upbeats, which the exam pieces have hardly any of. */
export function seedSongs(store: Store) {
  musicTotal.forEach((instrument, no) => {
    SONGS.forEach((song, i) => {
      const score = { ...scoreOf(instrument, MELODIES.length + i + 1, song, 'songs'), ...OWN }
      store.create('musicScore', score, { objectId: rowId('song', no * 10 + i + 1) })
    })
    const album = albumOf(instrument, 'songs', '节奏小曲', '四首小曲，练会休止、连线和弱起。')
    store.create('album', { ...album, ...OWN }, { objectId: rowId('album', no * 10 + 3) })
  })
}

const COMMON = { gategory1: '传统曲目', gategory3: '初级', gategoryTag: '', downLoadUrl: '', author: '传统曲目' }

/** The number names the melody: see `compose`. */
const scoreOf = ({ engName, name }: Instrument, number: number, melody: string, album: string): MusicScore => ({
  ...COMMON,
  musicScoreId: `${engName}-album-${number}`,
  musicScoreName: melody,
  musicInstrumentEn: engName,
  musicInstrumentCn: name,
  albumId: `${engName}-${album}`,
})

const albumOf = ({ engName, name }: Instrument, kind: string, title: string, memo: string): Album => ({
  ...COMMON,
  albumId: `${engName}-${kind}`,
  albumName: `${name}${title}`,
  albumPic: `/static/musician/${engName}.png`,
  albumMemo: memo,
  instrumentNameEn: engName,
})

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
