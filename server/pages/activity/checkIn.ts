import { calledAs } from '../../../src/data/names'
import type { Store } from '../../backend/store'
import { html, Html } from '../../ground/html'
import { page } from '../../ground/page'
import { isOpen, type Profile } from '../people'

const STYLE = new Html(`
header { display: flex; align-items: center; gap: 12px; margin-top: 16px }
header img { width: 48px; height: 48px; border-radius: 50%; object-fit: cover }
.stars { color: #fdbc22; font-size: 22px; letter-spacing: 2px }
.words { white-space: pre-wrap }
article > :is(img, video, audio) { display: block; width: 100%; margin-top: 16px; border-radius: 8px }
`)

/** As small as it is shown on a phone with dense pixels. Only the media store can do that, and not with drawings. */
function sized(address: string | undefined, width: number) {
  if (!address?.includes('/media/') || address.includes('.svg')) return address
  const [path, steps = 'auto-orient,1'] = address.split('?x-oss-process=image/')
  return `${path}?x-oss-process=image/resize,w_${width}/${steps}`
}

/** What somebody sees who has scanned the poster of a check-in. Homework has none: it is between a child and their teachers. */
export function checkInPage(store: Store, id: string): string | undefined {
  const row = store.get('musicTaskAnswer', id, { include: 'student,taskInfo.course' })
  const author = row?.student as unknown as Profile | undefined
  const isOfActivity = !!(row?.taskInfo as { course?: object } | undefined)?.course
  if (!row || !isOfActivity || !author || !isOpen(store, author)) return undefined
  const { text, image, video, audio, score, createdAt } = row
  const pictures = Array.isArray(image) ? image : []
  return page(
    `${calledAs(author)}的打卡`,
    html`<style>
        ${STYLE}
      </style>
      <header>
        <img src="${sized(author.avatarUrl, 150) || '/static/musician/defaultAvatar.png'}" alt="" />
        <span class="quiet">${createdAt.slice(0, 16)}</span>
        ${score ? html`<span class="stars" role="img" aria-label="${score}星">${'★★★★★'.slice(0, score)}</span>` : ''}
      </header>
      ${text && html`<p class="words">${text}</p>`}
      ${video?.url && html`<video src="${video.url}#t=0.1" controls playsinline preload="metadata"></video>`}
      ${audio?.url && html`<audio src="${audio.url}" controls preload="none"></audio>`}
      ${pictures.map((picture) => html`<img src="${sized(picture?.url, 1200)}" alt="" loading="lazy" />`)}
      <a class="button" href="/download">我也想这样练琴</a>`,
  )
}
