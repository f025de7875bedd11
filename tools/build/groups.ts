import { existsSync, readdirSync } from 'node:fs'
import { join } from 'node:path'
import { TABS } from '../../src/app/routes.ts'
import { FIRST_FILES, source } from './firstFiles.ts'

interface Modules {
  getModuleInfo(id: string): { importedIds?: string[]; dynamicallyImportedIds?: string[] } | null
}

const PHONE = source('app/main.ts')
/** What every start opens after the phone, up to the first tab. */
const START = [
  ...FIRST_FILES,
  ...['phone/dialogs/Board.vue', 'pages/userLogin/userLogin.vue', 'pages/find/find.vue'].map(source),
]
/** Pages that open alone, by a link or in a frame. */
const ALONE = readdirSync(source('webviews'))
  .map((app) => join(source('webviews'), app, 'main.ts'))
  .filter(existsSync)

/** People open it from a message, on any line: it gets nothing that it doesn't use. */
const BY_LINK = source('webviews/musicTheory/main.ts')

function grouping(modules: Modules) {
  function neededBy(...starts: string[]) {
    const found = new Set(starts)
    for (const id of found) for (const next of modules.getModuleInfo(id)?.importedIds ?? []) found.add(next)
    return found
  }
  /** Every script that a page asks for by itself, at once or later. */
  function startsFrom(...pages: string[]) {
    const starts = new Set(pages)
    for (const start of starts)
      for (const id of neededBy(start))
        for (const later of modules.getModuleInfo(id)?.dynamicallyImportedIds ?? []) starts.add(later)
    return [...starts]
  }
  /** What two of these or more need. */
  function sharedBy(starts: string[]) {
    const [once, again] = [new Set<string>(), new Set<string>()]
    for (const start of starts) for (const id of neededBy(start)) (once.has(id) ? again : once).add(id)
    return again
  }

  const pages = startsFrom(PHONE)
  const views = startsFrom(...ALONE)
  const [ofPages, ofViews] = [neededBy(...pages), neededBy(...views)]
  const phone = neededBy(PHONE)
  const start = neededBy(...START)
  const tabs = neededBy(...TABS.map(({ route }) => source(`${route}.vue`)))
  const link = neededBy(...startsFrom(BY_LINK))
  const ofSeveral = sharedBy([...new Set([...pages, ...views])])
  return (id: string) => {
    // what one alone asks for may have to wait for others, and keeps a script of its own
    if (!ofPages.has(id) || !ofSeveral.has(id)) return null
    if (phone.has(id)) return ofViews.has(id) ? 'base' : 'phone'
    if (start.has(id)) return link.has(id) ? 'shared' : ofViews.has(id) ? 'tools' : 'start'
    if (ofViews.has(id)) return null
    return tabs.has(id) ? 'tabs' : 'pages'
  }
}

/**
 * A few scripts instead of many small ones: on a slow line a request costs more than what it brings. `base` is what every
 * page needs, `phone` what has to run before the rest of the app, `start` what the first minute needs, `shared` and
 * `tools` what app and web views have in common, `tabs` and `pages` what several later pages have.
 */
export function groups() {
  let groupOf: ReturnType<typeof grouping> | undefined
  const name = (id: string, modules: Modules) => (groupOf ??= grouping(modules))(id)
  return [{ name, includeDependenciesRecursively: false }]
}
