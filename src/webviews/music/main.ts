import '@/ui/look/index.css'
import { commonAPI } from '@/webviews/shared/page/commonAPI'
import { storage, view } from '@/phone'
import { arriving } from '@/phone/arriving'
import './controls/stage.css'
import { cover } from './page/cover'
import { leaveScreen } from './page/leaveScreen'
import './page/page.css'
import { storeCachedRuns } from './page/savedRuns'

/** The same page opens unseen to store the runs that an earlier one could not: then it needs nothing of the rest. */
const isHidden = window.frameElement?.id === 'P-FIND-UPLOAD'

view.expose('commonAPI', commonAPI)
cover.onBack(leaveScreen)
view.onBack(leaveScreen)

if (isHidden) view.expose('MainPageVue', { manageSavePracticeHistory: () => storeCachedRuns().then(view.close) })
else void open()

async function open() {
  const piece = storage.get('LOAD_MUSIC_PARAMS')
  if (!piece?.musicId) return cover.fail(view.recovered ? '重新刷新乐谱失败' : '没有找到乐谱')
  try {
    const [{ showPiece }] = await arriving(Promise.all([import('./page/showPiece'), turnOnStyles()]))
    view.expose('MainPageVue', showPiece(piece))
  } catch (error) {
    console.error('the score page did not start:', error)
    cover.fail()
  }
}

/** Until here they would only have held up the cover. Asked for once more, one that didn't come has another chance. */
function turnOnStyles() {
  const links = document.querySelectorAll<HTMLLinkElement>('link[media="none"]')
  return Promise.all(
    [...links].map((link) => {
      const used = Object.assign(link.cloneNode() as HTMLLinkElement, { media: 'all' })
      link.replaceWith(used)
      return new Promise((loaded, failed) => Object.assign(used, { onload: loaded, onerror: failed }))
    }),
  )
}
