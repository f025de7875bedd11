import type { ChapterItem } from '@/data/backend'
import { media, pages } from '@/phone'

/** Opens pictures and films; for other kinds of entries there is nothing to open. */
export function showMedia({ type, title, url = [], videoMemo }: ChapterItem) {
  if (type === 'image') media.preview([url].flat())
  if (type !== 'video') return
  const memo = videoMemo && JSON.stringify(videoMemo)
  void pages.open('/pages/music/videoPlay/videoPlay', { title, url: String(url), videoMemo: memo })
}
