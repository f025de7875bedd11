import { existsSync } from 'node:fs'
import { delimiter, join } from 'node:path'

/** A browser on PATH, or the one that `CHROMIUM` names; without either the test tool's own is used. */
export const chromium = (): string | undefined =>
  process.env.CHROMIUM ??
  (process.env.PATH ?? '')
    .split(delimiter)
    .flatMap((folder) => ['chromium', 'chromium-browser', 'google-chrome'].map((name) => join(folder, name)))
    .find((file) => existsSync(file))
