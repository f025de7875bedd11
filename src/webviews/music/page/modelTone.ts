import { commonAPI } from '@/webviews/shared/page/commonAPI'
import type { PageState } from './state'
import type { Studio } from './studio'

const LENGTH = 1000 // ms
const LISTEN_AGAIN = 1.4 // seconds
const ONCE_IN = 1500 // ms

/** Plays the note that is waited for. Meanwhile nobody listens, or the phone would answer itself. */
export class ModelTone {
  constructor(
    private studio: Studio,
    private state: PageState,
  ) {}

  readonly play = commonAPI.throttle(async () => {
    const { player, analyser } = this.studio
    const { pitchList, currentPitchIdx } = analyser.followPitchMode
    // there may be a silence before it
    const awaited = pitchList.slice(currentPitchIdx).find(({ tNum }) => tNum > 0)
    if (!awaited) return
    analyser.closeFollowListen()
    void player.playPitchByHalftone(awaited.tNum, LENGTH)
    await commonAPI.delaySeconds(LISTEN_AGAIN)
    if (this.state.bottomControl.state === 'PLAYING') analyser.startTestFollow()
  }, ONCE_IN)
}
