import { files, type PageParams } from '@/phone'
import { getMusicNameById, getMusicPagePara } from '../catalogue'
import { userDeviceType } from '../device'

const common = (id: string) => ({
  musicScoreId: id,
  pageType: 'DETECT' as const,
  objectId: '',
  deviceType: userDeviceType,
  config: getMusicPagePara(id, userDeviceType),
})

/** Recordings and pictures of somebody who plays the piece. */
export type Demo = Pick<PageParams, 'real_person_image_list' | 'real_person_audio' | 'real_person_video'>

/** What the score page gets for a piece of the exam catalogue. */
export const syllabusPiece = (id: string, demo: Demo = {}): PageParams => ({
  ...common(id),
  musicScoreName: getMusicNameById(id),
  musicInstrument: id.split('-')[0]!,
  musicScorePath: '',
  musicScoreLocal: true,
  real_person_image_list: demo.real_person_image_list ?? [],
  real_person_audio: demo.real_person_audio ?? '',
  real_person_video: demo.real_person_video ?? '',
})

export interface LibraryScore {
  musicScoreId: string
  musicScoreName: string
  musicInstrumentEn: string
}

/** What the score page gets for a score of the cloud library. */
export const libraryPiece = ({ musicScoreId, musicScoreName, musicInstrumentEn }: LibraryScore): PageParams => ({
  ...common(musicScoreId),
  musicScoreName,
  musicInstrument: musicInstrumentEn,
  // resuming tells the two kinds of piece apart by it
  musicScorePath: `${files.toFullPath('_documents/')}cloudMusicXML/${musicScoreId}.d`,
  musicScoreLocal: false,
})

/** What the score page gets for a score out of the phone's own list. */
export const localPiece = ({
  musicScoreId: id,
  musicScoreName,
}: Omit<LibraryScore, 'musicInstrumentEn'>): PageParams => ({
  ...common(id),
  musicScoreName,
  musicInstrument: id.split('-')[0]!,
  musicScorePath: '',
  musicScoreLocal: true,
  config: { marginTop: 0, zoom: 0.7, between: 7 },
})
