import type { Plugin } from 'vite'

const kebab = (name: string) => name.replace(/(?!^)[A-Z]/g, (letter) => '-' + letter).toLowerCase()

/** `import { Button } from 'vant'` brings the button's styles along, and no others. */
export const vantStyles = (): Plugin => ({
  name: 'vant-styles',
  transform(code, id) {
    if (id.includes('node_modules')) return
    const widgets = [...code.matchAll(/import\s*\{([^}]+)\}\s*from\s*['"]vant['"]/g)]
      .flatMap((found) => found[1]!.split(','))
      .map((name) => name.trim().split(/\s+/)[0]!)
      .filter((name) => /^[A-Z]/.test(name))
    if (!widgets.length) return
    return { code: widgets.map((name) => `import 'vant/es/${kebab(name)}/style/index'\n`).join('') + code, map: null }
  },
})
