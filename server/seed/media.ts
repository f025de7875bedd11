import { cpSync, mkdirSync } from 'node:fs'
import { join } from 'node:path'
import type { Settings } from '../settings'

export type Media = ReturnType<typeof seedMedia>

/** Puts the sample clips into the media store and names the addresses that seeded rows use. */
export function seedMedia({ dataDir, publicUrl }: Pick<Settings, 'dataDir' | 'publicUrl'>) {
  const clips = join(import.meta.dirname, 'clips')
  for (const folder of ['seed', 'safe-resources']) {
    const target = join(dataDir, 'media', folder)
    mkdirSync(target, { recursive: true })
    cpSync(clips, target, { recursive: true })
  }
  // without a public address of its own the server's rows go with whatever address it is reached by
  const at = (path: string) => publicUrl.replace(/\/$/, '') + path
  return {
    voice: at('/media/seed/voice.mp3'),
    video: at('/media/seed/film.mp4'),
    take: (ending: 'mp3' | 'f' | 'r' | 'chain') => at(`/media/seed/take/flute-study.${ending}`),
    protectedVideo: at('/media/safe-resources/film.mp4'),
    page: (scoreId: string) => at(`/scores/cloudMusicXML/${scoreId}.png`),
    document: at('/agreement'),
    download: at('/download'),
  }
}
