import { dialogs } from '@/phone'

/** No tap gets through while it runs. */
export async function covered<T>(run: () => Promise<T>, text = '加载中') {
  void dialogs.showLoading(text, { mask: true })
  try {
    return await run()
  } finally {
    dialogs.hideLoading()
  }
}
