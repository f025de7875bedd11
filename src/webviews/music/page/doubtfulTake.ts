import { pause } from '@/data/pause'
import { showToast } from './messages'
import type { SetAside } from './takeFiles'

/** For how long somebody stays who wants to keep a take; who only talked leaves at once. */
const STAYS = 5000 // ms

/** A take that may be talk in the room. Its marks count; its sound is kept once the pupil has seen them and stays. */
export class DoubtfulTake {
  private ending?: Promise<void>

  constructor(
    private take: SetAside,
    private onKept: () => void,
  ) {}

  /** The pupil has seen the result: are they still there in a while, with the page in sight? */
  async wait() {
    do await pause(STAYS)
    while (document.hidden)
    await this.keep()
  }

  /** Who plays on stays, too. */
  keep = () => (this.ending ??= this.bringBack())

  private async bringBack() {
    if (await this.take.bringBack()) this.onKept()
    else showToast('手机空间不足，没有留下录音', 3000)
  }

  /** The page ends. What is being kept by then still is. */
  drop = () => (this.ending ??= this.take.forget())
}
