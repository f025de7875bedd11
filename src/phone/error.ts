export interface PhoneError extends Error {
  /** `late`: a script or a sound of the app has not arrived. */
  code: 'cancelled' | 'refused' | 'missing' | 'forbidden' | 'busy' | 'failed' | 'late'
}

/** The one way to make the error that callers test by its `code`: errors of another document fail `instanceof`. */
export function phoneError(code: PhoneError['code'], message: string = code): PhoneError {
  return Object.assign(new Error(message), { name: 'PhoneError', code })
}
