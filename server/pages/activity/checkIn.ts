import type { Row, Store } from '../../backend/store'
import { html, Html } from '../html'
import { page } from '../page'

const STYLE = new Html(`
header { display: flex; align-items: center; gap: 12px; margin-top: 16px }
header img { width: 48px; height: 48px; border-radius: 50%; object-fit: cover }
.stars { color: #fdbc22; font-size: 22px; letter-spacing: 2px }
.words { white-space: pre-wrap; overflow-wrap: anywhere }
article > :is(img, video, audio) { display: block; width: 100%; margin-top: 16px; border-radius: 8px }
`)

/** What somebody sees who has scanned the poster of a check-in. */
export function checkInPage(store: Store, id: string): string | undefined {
  const row = store.get('musicTaskAnswer', id, { include: 'student,taskInfo.course' })
  if (!row?.taskInfo) return undefined
  const { nickName, avatarUrl } = row.student as unknown as Partial<Row<'appUserInfo'>>
  const { text, image = [], video, audio, score, createdAt } = row
  return page(
    `${nickName || '你的朋友'}的打卡`,
    html`<style>
        ${STYLE}
      </style>
      <header>
        <img src="${avatarUrl || '/static/musician/defaultAvatar.png'}" alt="" />
        <span class="quiet">${createdAt.slice(0, 16)}</span>
        ${score ? html`<span class="stars" role="img" aria-label="${score}星">${'★'.repeat(score)}</span>` : ''}
      </header>
      ${text && html`<p class="words">${text}</p>`}
      ${video?.url && html`<video src="${video.url}#t=0.1" controls playsinline preload="metadata"></video>`}
      ${audio?.url && html`<audio src="${audio.url}" controls preload="none"></audio>`}
      ${image.map(({ url }) => html`<img src="${url}" alt="" loading="lazy" />`)}
      <a class="button" href="/download">我也想这样练琴</a>`,
  )
}
