import { MESSENGER_APP_ID, WEB_HOST } from '@/data/config'
import { storedName } from '@/data/names'
import { request } from '@/phone'
import { user } from './user'

interface Card {
  title: string
  desc: string
  link: string
  imgUrl: string
}
type Setting = { success?(): void; fail?(error: unknown): void }
/** What the messenger's own browser offers its pages. */
interface MessengerPage {
  config(settings: object): void
  ready(then: () => void): void
  error(then: (error: unknown) => void): void
  checkJsApi(check: { jsApiList: string[] } & Setting): void
  updateAppMessageShareData(card: Card & Setting): void
  updateTimelineShareData(card: Omit<Card, 'desc'> & Setting): void
  onMenuShareAppMessage(card: Card & Setting): void
  onMenuShareQQ(card: Card & Setting): void
}

const CARDS = ['updateAppMessageShareData', 'onMenuShareAppMessage', 'onMenuShareQQ'] as const
const TIMELINE = 'updateTimelineShareData'
const fail = (error: unknown) => console.error('share card:', error)

/** The last card wins, however long the others take. */
let turn = 0

/** What people send when they share the page. Without the messenger there is nothing to set. */
export async function pageInit(card: Card) {
  const { wx } = window as { wx?: MessengerPage }
  if (!wx) return
  const mine = ++turn
  try {
    const { data } = await request({
      url: `${WEB_HOST}/api/getPageConfig`,
      method: 'POST',
      data: { url: location.href },
      send: 'form',
      timeout: 20_000,
    })
    if (mine !== turn) return
    const { timestamp, noncestr: nonceStr, signature } = data as Record<string, string>
    const jsApiList = ['checkJsApi', ...CARDS, TIMELINE, 'onMenuShareTimeline']
    wx.config({ debug: false, appId: MESSENGER_APP_ID, timestamp, nonceStr, signature, jsApiList })
    wx.error(fail)
    wx.ready(() =>
      wx.checkJsApi({ jsApiList: ['chooseImage', ...CARDS, TIMELINE], success: () => setCards(wx, card), fail }),
    )
  } catch (error) {
    fail(error)
  }
}

function setCards(wx: MessengerPage, card: Card) {
  for (const set of CARDS) wx[set]({ ...card, fail })
  const { title, link, imgUrl } = card
  wx[TIMELINE]({ title, link, imgUrl, fail })
}

/** The usual title and picture with a text and an address of the page's own. */
export const commonSharePage = (desc: string, link: string) =>
  pageInit({
    title: `${storedName(user.info.nickName ?? '')}邀请你体验乐理等级考题库！`,
    desc,
    link,
    imgUrl: `${WEB_HOST}/appResource/zazozur/share-logo.png`,
  })

export const commonShare = () => commonSharePage('备战乐理考，顺利通关。', `${WEB_HOST}/musicTheory/trainMenu`)
