/**
 * Whether the server has a newer build, without this script of the one that is open. Whoever imports one that is gone has
 * the app ask whether it may start anew; this asks nobody. A copy on the phone doesn't count.
 */
export const isReplaced = (script: string): Promise<boolean> =>
  fetch(script, { method: 'HEAD', cache: 'no-store' }).then(
    ({ status }) => status === 404,
    () => false,
  )
