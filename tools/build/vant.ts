import { mkdirSync, writeFileSync } from 'node:fs'
import { relative, resolve, dirname } from 'node:path'
import type { Plugin as PostcssPlugin } from 'postcss'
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

const round = (n: number) => String(+n.toFixed(6))
const hairlineOrPill = (n: number) => Math.abs(n) <= 1 || Math.abs(n) >= 999

/**
 * Pixels become the app's units (Vant draws for a window of 375 px), so that the widgets grow with the window and the text
 * size, and take the tablet's units like everything else.
 */
export const vantUnits = (): PostcssPlugin => ({
  postcssPlugin: 'vant-units',
  Declaration(d) {
    if (!/[\\/]vant[\\/]/.test(d.source?.input.file ?? '')) return
    if (d.prop === 'src') {
      // the sheet holds its icons; a second copy lies at another host, which pages may not ask
      d.value = d.value.replace(/,\s*url\(["']?\/\/.*/, '')
    } else if (!d.value.includes('url(')) {
      const unit = /font-size|line-height/.test(d.prop) ? '--t' : '--u'
      d.value = d.value.replace(/(-?\d*\.?\d+)px\b/g, (px, n) =>
        hairlineOrPill(n) ? px : `calc(${round(n * 2)} * var(${unit}))`,
      )
    }
  },
})
