import { arriving } from './arriving'
import { dialogs } from './index'

/** Opens what a tap has asked for once its script is there; people read it when that doesn't come. */
export const tapped = <T>(part: Promise<T>, open: (part: T) => unknown) =>
  void arriving(part).then(open, (error) => {
    console.error(error)
    dialogs.toast('网络错误请重试')
  })
