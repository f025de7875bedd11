import { phoneError } from './error'

/**
 * A capability that this document does not have. Calls whose answer nobody waits for do nothing; the others reject with
 * `missing`, or with the name of the call when the caller asks for that.
 */
export function absent<T extends object>(name: string, parts: Partial<T> = {}): T {
  const call = (path: string) => () => {
    const answer = Promise.reject(phoneError('missing', `${path} is not available here`))
    answer.catch(() => {})
    return answer
  }
  return new Proxy(parts, {
    get: (target, key) =>
      // with a `then` of its own it would pass for a promise
      key in target || typeof key === 'symbol' || key === 'then' ? target[key as keyof T] : call(`${name}.${key}`),
  }) as T
}
