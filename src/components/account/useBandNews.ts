import { worked } from '@/data/worked'
import { dialogs, onHide, onShow, storage, webviews } from '@/phone'
import { isUntoldPlayer, noteTold } from '@/services/bandNews'
import { signedInId } from '@/services/currentUser'
import { useOnce } from '@/ui'

const NEWS = {
  title: '谁能看到你的练习',
  content:
    '乐团的团长和指导，现在也能看到你每天的成绩，但听不到录音。你加入时还不是这样。\n不想让他们看到，可以请团长把你移出乐团。',
  confirmText: '我知道了',
  showCancel: false,
}

/**
 * Tells players once who sees how their days went, before they practise. The back key puts it off until they come to such a
 * page again, and who has gone on to something else meanwhile isn't interrupted.
 */
export function useBandNews() {
  let isShown = false
  onHide(() => (isShown = false))

  const tell = useOnce(async () => {
    const id = signedInId()
    if (!id || storage.get('KNOWS_BAND_SEES')) return
    const isUntold = await isUntoldPlayer(id)
    if (!isShown || webviews.top()) return
    if (isUntold) {
      if ((await dialogs.modal(NEWS)) !== 'confirm') return
      // if this is lost, their other phones tell them again
      void worked(noteTold(id))
    }
    storage.set('KNOWS_BAND_SEES', 'true')
  })
  onShow(() => {
    isShown = true
    void worked(tell())
  })
}
