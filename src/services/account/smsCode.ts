import { httpAjax, type BackendError, type RequestFailure } from '../request'

/** Rejects with code 10007 when another code was sent a moment ago. */
export async function getMsgCode(phone: string) {
  try {
    return await httpAjax<{ smsId: string }>('requestSmsCode', 'POST', {
      mobilePhoneNumber: phone,
      template: 'VelquaVexa',
    })
  } catch (error) {
    const refusal = error as BackendError | RequestFailure
    throw refusal.code === 10010 ? { ...refusal, code: 10007 } : refusal
  }
}

export const checkCode = (phone: string, code: string) =>
  httpAjax<{ msg: string }>(`verifySmsCode/${code}`, 'POST', { mobilePhoneNumber: phone })
