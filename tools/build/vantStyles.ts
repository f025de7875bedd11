import { mkdirSync, writeFileSync } from 'node:fs'
import { relative, resolve, dirname } from 'node:path'
import type { Plugin } from 'vite'

const kebab = (name: string) => name.replace(/(?!^)[A-Z]/g, (letter) => '-' + letter).toLowerCase()

const ICONS = resolve(import.meta.dirname, '../../node_modules/.cache/widgetIcons.woff2')

/** A font within a sheet comes with every page; one beside it, when a page draws an icon of the widgets. */
function fontBeside(code: string, sheet: string) {
  return code.replace(/url\(data:font\/woff2[^,]*,([^)]+)\)/, (_, font: string) => {
    mkdirSync(dirname(ICONS), { recursive: true })
    writeFileSync(ICONS, Buffer.from(font, 'base64'))
    return `url(${relative(dirname(sheet), ICONS)})`
  })
}

export const vantStyles = (): Plugin[] => [
  {
    name: 'vant-layer',
    enforce: 'pre',
    transform(code, id) {
      // the app's rules hold over the widgets', whichever sheet is loaded first
      if (/\/vant\/.*\.css$/.test(id)) return { code: `@layer vant{${fontBeside(code, id)}}`, map: null }
    },
  },
  {
    name: 'vant-styles',
    transform(code, id) {
      if (id.includes('node_modules')) return
      // each widget from its own folder, with its styles: `vant` itself names them all
      const result = code.replace(/import\s*\{([^}]+)\}\s*from\s*['"]vant['"];?/g, (_, names: string) =>
        names
          .split(',')
          .map((name) => name.trim())
          .filter((name) => /^[A-Z]/.test(name))
          .map((name) => {
            const folder = `vant/es/${kebab(name.split(' ')[0]!)}`
            return `import { ${name} } from '${folder}'; import '${folder}/style/index';`
          })
          .join(' '),
      )
      if (result !== code) return { code: result, map: null }
    },
  },
]
