/**
 * Whether a newer build on the server has taken the place of the open one, to which this script belongs. Importing a script
 * that is gone makes the app ask whether it may start anew; looking like this disturbs nobody. It asks the server itself,
 * since the phone may have a copy.
 */
export const isReplaced = (script: string): Promise<boolean> =>
  fetch(script, { method: 'HEAD', cache: 'no-store' }).then(
    ({ status }) => status === 404,
    () => false,
  )
