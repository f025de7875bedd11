import { existsSync, readdirSync } from 'node:fs'
import { resolve } from 'node:path'

interface Modules {
  getModuleInfo(id: string): { importedIds?: string[]; dynamicallyImportedIds?: string[] } | null
}

const at = (file: string) => resolve(import.meta.dirname, '../..', file)
const PHONE = at('src/app/main.ts')
/** Pages that open alone, by a link or in a frame. */
const ALONE = [
  ...readdirSync(at('src/webviews')).map((app) => `src/webviews/${app}/main.ts`),
  'server/rooms/page/main.ts',
]
  .map(at)
  .filter(existsSync)

const isStyled = (id: string) => /\.css($|\?)|[?&]type=style|\/vant\//.test(id)
/** Names all widgets, of which a build keeps those in use. */
const isAllWidgets = (id: string) => /\/vant\/es\/index\.m?js$/.test(id)

function grouping(modules: Modules) {
  const importsOf = (id: string) => (modules.getModuleInfo(id)?.importedIds ?? []).filter((next) => !isAllWidgets(next))
  function needed(start: string) {
    const found = new Set([start])
    for (const id of found) for (const next of importsOf(id)) found.add(next)
    return found
  }
  /** Every script that is asked for by itself, at once or later. */
  function startsFrom(...pages: string[]) {
    const starts = new Set(pages)
    for (const start of starts)
      for (const id of needed(start))
        for (const later of modules.getModuleInfo(id)?.dynamicallyImportedIds ?? []) starts.add(later)
    return [...starts]
  }

  const users = new Map<string, string>()
  for (const [n, start] of startsFrom(PHONE, ...ALONE).entries())
    for (const id of needed(start)) users.set(id, `${users.get(id) ?? ''} ${n}`)
  // what the same pages need shares a script; without these modules its styles would take another place in the order
  const besideStyles = new Set([...users].filter(([id]) => isStyled(id)).map(([, pages]) => pages))
  const isFree = (id: string) => [...needed(id)].every((each) => !isStyled(each) && !besideStyles.has(users.get(each)!))

  const phone = needed(PHONE)
  const alone = ALONE.map(needed)
  const aloneLater = new Set(startsFrom(...ALONE).flatMap((start) => [...needed(start)]))
  return (id: string) => {
    const group = alone.every((page) => page.has(id)) ? 'base' : phone.has(id) && !aloneLater.has(id) ? 'phone' : null
    return group && isFree(id) ? group : null
  }
}

/**
 * Two scripts instead of many small ones: what every page needs, and what the app alone needs to start. On a slow line a
 * request costs more than what it brings. No page gets anything that it doesn't use.
 */
export function groups() {
  let groupOf: ReturnType<typeof grouping> | undefined
  const name = (id: string, modules: Modules) => (groupOf ??= grouping(modules))(id)
  return [{ name, includeDependenciesRecursively: false }]
}
