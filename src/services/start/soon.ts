export const PATIENCE = 8000 // ms

/** An answer that only the splash page waits for. A line that swallows it must not keep people from practising. */
export const soon = <T>(answer: Promise<T>): Promise<T> =>
  Promise.race([
    answer,
    new Promise<never>((_, reject) => setTimeout(reject, PATIENCE, new Error('the network is too slow'))),
  ])
