import type { FastifyInstance, FastifyRequest } from 'fastify'
import { APP_NAME } from '../../../src/data/config'
import { parseJSONStr } from '../../../src/data/values'
import { html, type Html } from '../../ground/html'
import { page, send } from '../../ground/page'
import type { Around } from '../../rights/around'
import { visitorOf } from '../../rights/visitor'
import { checkInPage } from './checkIn'
import { openSignUp, type Asked } from './signUp'

type Id = { Querystring: { id?: string } }

/** The check-in activity: sign-up, rules, presents, one check-in. */
export async function activityRoutes(server: FastifyInstance, { store, takeFrom }: Around) {
  /** Whoever has the link may read; rows are large, and everybody waits meanwhile. */
  const reading = <T>(request: FastifyRequest<Id>, read: (id: string) => T): T =>
    visitorOf(request, store).timed(() => read(request.query.id ?? ''))
  function taskOf(id: string) {
    const task = store.get('musicTask', id, { include: 'course' })
    return (
      task?.course && { ...task, name: (task.course as unknown as { courseName?: string }).courseName ?? '打卡活动' }
    )
  }

  server.get<Id>('/tolvAppFindWeb/activities', async (request, reply) => {
    const task = reading(request, taskOf)
    if (!task) return send(reply.code(404), NO_ACTIVITY)
    return send(reply, page(task.name, rules(task)))
  })

  server.get<Id>('/tolvAppFindWeb/presentDetail', async (request, reply) => {
    const task = reading(request, taskOf)
    if (!task) return send(reply.code(404), NO_ACTIVITY)
    return send(reply, page('打卡礼物', presents(task)))
  })

  server.get<Id>('/tolvAppFindWeb/activity', async (request, reply) => {
    const text = reading(request, (id) => checkInPage(store, id))
    return send(text ? reply : reply.code(404), text ?? NO_CHECK_IN)
  })

  // the grounds of its posters, which the app holds too
  server.get('/appResource/tolv/qrcodeBg.png', (_request, reply) => reply.redirect('/static/qrcode_bg.png'))
  server.get('/appResource/tolv/qrcode_rank.png', (_request, reply) => reply.redirect('/static/qrcode_rank.png'))

  server.route<{ Querystring: { param?: string }; Body: { name?: string; phone?: string } | null }>({
    method: ['GET', 'POST'],
    url: '/mirkActivity/activitySignUpRouter',
    handler(request, reply) {
      const { method, query, body } = request
      const signUp = openSignUp(store, parseJSONStr<Asked>(query.param ?? '') ?? {})
      if (!signUp) return send(reply.code(404), NO_SIGN_UP)
      if (method === 'GET') return send(reply, signUp.form())
      takeFrom(request)
      return send(reply, signUp.answer(body ?? {}))
    },
  })
}

const NO_ACTIVITY = page('没有找到这个活动', html`<p>它可能已经结束了。</p>`)
const NO_SIGN_UP = page('报名链接已失效', html`<p>请在${APP_NAME}登录后，从发现页重新打开。</p>`)
const NO_CHECK_IN = page(
  '没有找到这次打卡',
  html`<p>它可能已经被删除了。</p>
    <a class="button" href="/download">使用${APP_NAME}</a>`,
)

const list = (texts: string[]): Html =>
  html`<ul>
    ${texts.map((text) => html`<li>${text}</li>`)}
  </ul>`

interface Activity {
  text: string
  startDate: string
  endDate: string
  times: number
}

const rules = ({ text, startDate, endDate, times }: Activity) =>
  html`<p>${text}</p>
    <h2>时间</h2>
    <p>${startDate} 至 ${endDate}，共 ${times} 次打卡。</p>
    <h2>怎样打卡</h2>
    ${list(['每天练完后，在活动页点“打卡”。', '写几句话，或者加上图片、视频、录音，任选一种就可以。', '可以把打卡海报分享给家人和朋友。'])}
    <h2>点评</h2>
    ${list(['老师会给每次打卡打分，满分五颗星。', '老师的评语在打卡下面，写明说的是视频的哪一秒。'])}`

/** A present for each third of the way. */
const presents = ({ times }: Activity) =>
  html`<p>坚持打卡，每走完三分之一的路，就有一份礼物。</p>
    ${['音符贴纸一套', '谱夹一个', '一对一陪练课一节'].map(
      (present, i) =>
        html`<h2>打卡 ${Math.ceil((times * (i + 1)) / 3)} 次</h2>
          <p>${present}</p>`,
    )}
    <p class="quiet">活动结束后，客服会联系你领取。</p>`
