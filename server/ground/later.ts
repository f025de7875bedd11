import Database from 'libsql'

const AGAIN_AFTER = 10_000

/** A full disk has room again later; any other fault would only come again. */
export const isOfDisk = (error: unknown): boolean => error instanceof Database.SqliteError

/**
 * Runs now what no request waits for. What goes wrong is told and ends nothing else, and what the disk has refused is
 * tried until it works. Answers how to give up.
 */
export function surely(run: () => unknown): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  function attempt() {
    try {
      run()
    } catch (error) {
      console.error(error)
      if (isOfDisk(error)) timer = setTimeout(attempt, AGAIN_AFTER)
    }
  }
  attempt()
  return () => clearTimeout(timer)
}

/** The same after a while. */
export function later(run: () => unknown, ms: number): () => void {
  let stop = () => clearTimeout(timer)
  const timer = setTimeout(() => (stop = surely(run)), ms)
  return () => stop()
}
