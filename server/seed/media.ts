import { cpSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { ScoreImage } from '../../src/data/backend'
import { mediaFolder, type Settings } from '../ground/settings'

export type Media = ReturnType<typeof seedMedia>

/** Puts the sample clips into the media store and names the addresses that seeded rows use. */
export function seedMedia({ publicUrl, ...folders }: Pick<Settings, 'dataDir' | 'mediaDir' | 'publicUrl'>) {
  const clips = join(import.meta.dirname, 'clips')
  for (const folder of ['seed', 'safe-resources']) {
    const target = join(mediaFolder(folders), folder)
    mkdirSync(target, { recursive: true })
    cpSync(clips, target, { recursive: true })
  }
  // without a public address of its own the server's rows go with whatever address it is reached by
  const at = (path: string) => publicUrl.replace(/\/$/, '') + path
  const sheet = (page: number, height: number, scoreRename: string): ScoreImage => ({
    src: at(`/media/seed/sheet-${page}.png?x-oss-process=image/auto-orient,1`),
    width: 1600,
    height,
    scoreRename,
  })
  return {
    voice: at('/media/seed/voice.mp3'),
    video: at('/media/seed/film.mp4'),
    /** As the app stores what people attach. */
    clip: { url: at('/media/seed/voice.mp3'), name: 'voice.mp3', duration: 6 },
    film: { url: at('/media/seed/film.mp4'), width: 480, height: 270, duration: 10 },
    pictures: [{ url: at('/media/seed/sheet-1.png') }, { url: at('/media/seed/sheet-2.png') }],
    sheets: [sheet(1, 866, '第一页'), sheet(2, 1048, '第二页')],
    take: (ending: 'mp3' | 'f' | 'r' | 'chain') => at(`/media/seed/take/flute-study.${ending}`),
    protectedVideo: at('/media/safe-resources/film.mp4'),
    page: (scoreId: string) => at(`/scores/cloudMusicXML/${scoreId}.png`),
    download: at('/download'),
  }
}
