/** Whether it went well, for callers who needn't know why not. */
export const worked = (attempt: Promise<unknown>): Promise<boolean> =>
  attempt.then(
    () => true,
    () => false,
  )
