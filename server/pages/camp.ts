import { ACTIVITY_REVIEW_CAMP } from '../../src/data/camps'
import { APP_NAME } from '../../src/data/config'
import { live } from '../../src/data/live'
import type { Store } from '../backend/store'
import { html } from '../ground/html'
import { page } from '../ground/page'

/** What somebody sees who has scanned the code of a camp. */
export function campPage(store: Store, campNo: string): string | undefined {
  const where = { campNo: Number(campNo), ...live, appType: { $ne: 'music-assistant' } }
  const [camp] = store.find('musicCamp', { where, limit: 1 })
  if (!camp || camp.objectId === ACTIVITY_REVIEW_CAMP.objectId) return undefined
  return page(
    camp.name || '训练营',
    html`<p>训练营ID：<b>${camp.campNo}</b></p>
      <h2>怎样加入</h2>
      <ul>
        <li>打开${APP_NAME}，在“师生陪练”里点“加入训练营”，输入这个ID。</li>
        <li>已经在别的训练营：在“我”里点“切换师生陪练训练营”，再点“加入训练营”。</li>
      </ul>
      <a class="button" href="/" target="_top">打开${APP_NAME}</a>`,
  )
}

export const NO_CAMP = page('没有找到这个训练营', html`<p>请向老师要新的训练营ID。</p>`)
