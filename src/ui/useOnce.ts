/** A second tap does nothing while the first one's work runs, nor within `ms` from its start. */
export function useOnce<A extends unknown[], T>(run: (...args: A) => Promise<T> | T, ms = 0) {
  let isTaken = false
  return async (...args: A): Promise<T | undefined> => {
    if (isTaken) return
    isTaken = true
    const rest = new Promise((resolve) => setTimeout(resolve, ms))
    try {
      return await run(...args)
    } finally {
      if (ms) void rest.then(() => (isTaken = false))
      else isTaken = false
    }
  }
}
