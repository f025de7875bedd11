import type { ServiceResult } from '@/data/result'
import { dialogs } from '@/phone'
import { uploading } from '../uploading'
import { useSaving } from '../useSaving'

interface Sending<C, T> {
  /** Whether somebody has begun to say something. */
  begun: () => boolean
  ready?: () => boolean
  /** What was spoken goes up first. */
  upload: () => Promise<C>
  write: (draft: string, clips: C) => Promise<ServiceResult<T>>
  done: string | ((stored: T) => string | void)
}

/** Sends a remark and leaves the page, on which everything stays as long as that fails. */
export function useSending<C, T>({ begun, ready, upload, write, done }: Sending<C, T>) {
  let clips: C
  return useSaving({
    begun,
    async ready() {
      if (ready && !ready()) return false
      if ((await dialogs.modal({ title: '提示', content: '是否确认发送评论' })) !== 'confirm') return false
      try {
        clips = await uploading(upload)
        return true
      } catch (error) {
        console.error('not uploaded:', error)
        dialogs.toast((error as { code?: string }).code === 'missing' ? '录音失败请重试' : '评论失败')
        return false
      }
    },
    write: (draft) => write(draft, clips),
    busy: '',
    done,
    failed: '评论失败',
    closes: true,
  })
}
