import type { Store } from '../../backend/store'
import { html } from '../../ground/html'
import { page } from '../../ground/page'
import { phoneField, phoneIn } from '../phone'

/** What the app puts into the address. */
export interface Asked {
  type?: unknown
  userId?: unknown
  infoId?: unknown
}
const TITLES: Record<string, string | undefined> = { 'summer-concert': '夏季音乐会' }
const text = (value: unknown) => (typeof value === 'string' ? value.slice(0, 30) : '')

/** The form of an activity for one user; nothing for somebody whom the app doesn't know. */
export function openSignUp(store: Store, asked: Asked) {
  const [type, user, infoId] = [asked.type, asked.userId, asked.infoId].map(text) as [string, string, string]
  if (!store.get('appUserInfo', user)) return undefined
  const title = `${(Object.hasOwn(TITLES, type) && TITLES[type]) || '活动'}报名`

  const form = (given: Given = {}, problem?: string) =>
    page(
      title,
      html`<p>留下联系方式，我们会打电话告诉你时间和地点。</p>
        ${problem && html`<p role="alert">${problem}</p>`}
        <form method="post">
          <label>姓名<input name="name" value="${given.name}" autocomplete="name" maxlength="30" required /></label>
          ${phoneField(given.phone)}
          <button class="button">报名</button>
        </form>`,
    )

  function answer(given: Given) {
    const [name, phone] = [text(given.name).trim(), phoneIn(given.phone)]
    if (!name) return form(given, '请输入姓名。')
    if (!phone) return form(given, '请输入11位手机号。')
    const entry = { type, infoId, user, name, phone }
    store.together(() => {
      if (!store.find('_SignUp', { where: entry, limit: 1 }).length) store.create('_SignUp', entry)
    })
    return page('报名成功', html`<p>${name}，我们会打 ${phone} 和你联系。</p>`)
  }
  return { form: () => form(), answer }
}
type Given = { name?: string; phone?: string }
