import { overLine } from './overLine'

const files = import.meta.glob<unknown>('../static/**/*.json', { import: 'default' })
const loaderOf = (path: string) => files[`../static/${path.replace(/\.json$/, '')}.json`]

export const hasStaticJson = (path: string) => !!loaderOf(path)

/** A data file by its path below `static/`: `loadStaticJson('json/Toc1-1')`. */
export async function loadStaticJson<T>(path: string): Promise<T> {
  const load = loaderOf(path)
  if (!load) throw new Error(`there is no data file "${path}"`)
  return (await overLine(load)) as T
}
