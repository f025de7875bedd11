import { login } from '@/backend/send'
import { WEB_HOST } from '@/data/config'
import { upload } from '@/phone'
import { answer } from './request'

const UPRIGHT = 'x-oss-process=image/auto-orient,1'

/** The address by which a picture always stands upright. */
export const upright = (address: string) => (address.includes('auto-orient') ? address : `${address}?${UPRIGHT}`)

/** Stores a picture and answers its address. */
export const uploadPicture = (file: string) =>
  answer(async () => {
    const form = { fields: [['user', 'test']] as [string, string][], file, field: 'image' }
    const { status, text } = await upload(`${WEB_HOST}/tolvFileProxy/pic_upload_app`, form, { headers: login() })
      .finished
    return status === 200 && /^https?:/.test(text) ? upright(text) : undefined
  })
