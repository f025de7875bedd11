import '@/ui/look/index.css'
import { APP_VERSION, APP_VERSION_CODE, MESSENGER_PAGE, ROOM_PAGE, SCORE_IV, SCORE_KEY, WEB_HOST } from '@/data/config'
import { showFailure, startPhone } from '@/phone/start'

await startPhone({
  appVersion: APP_VERSION,
  appVersionCode: APP_VERSION_CODE,
  webHost: WEB_HOST,
  messengerAddress: MESSENGER_PAGE,
  roomAddress: ROOM_PAGE,
  scoreKey: SCORE_KEY,
  scoreIv: SCORE_IV,
})
// only now: modules read stored keys and the phone's system while they load
await import('./app').catch(showFailure)
