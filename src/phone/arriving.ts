import { phoneError } from './error'

/** A slow line brings any script of the app sooner, but for SQLite. */
export const PATIENCE = 20_000 // ms

/**
 * A part of the app on its way: a script, a worker, a sound. A line can hang without breaking, and a browser asks for its
 * scripts as long as it likes. What isn't there by then counts as failed, so that somebody hears of it.
 */
export function arriving<T>(part: Promise<T>, within = PATIENCE): Promise<T> {
  let late: ReturnType<typeof setTimeout>
  const missed = new Promise<never>((_, reject) => {
    late = setTimeout(() => reject(phoneError('late', 'a part of the app did not arrive')), within)
  })
  return Promise.race([part, missed]).finally(() => clearTimeout(late))
}

/** Loads a part before it is needed: from then on the browser has it. After a failure the next call tries again. */
export function ahead(load: () => Promise<unknown>): () => Promise<unknown> {
  let loading: Promise<unknown> | undefined
  return () =>
    (loading ??= arriving(load()).catch((error) => {
      loading = undefined
      throw error
    }))
}
