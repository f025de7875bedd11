// Photographs the staves that the theory app loads as pictures: npx tsx tools/theory/pictures.ts
// Needs a Chinese font (Debian: fonts-noto-cjk).
import { chromium } from '@playwright/test'
import vue from '@vitejs/plugin-vue'
import { mkdirSync } from 'node:fs'
import { dirname, join } from 'node:path'
import sharp from 'sharp'
import icons from 'unplugin-icons/vite'
import { build, type Rolldown } from 'vite'
import { chromium as path } from '../build/chromium'
import type { Picture } from './sheet'

const ROOT = join(import.meta.dirname, '../..')
const FOLDER = join(ROOT, 'public/static')
const STYLE = `
body { margin: 0; color: #15303b; background: #fff; font: 14px/1.5 'Noto Sans CJK SC', sans-serif }
section { box-sizing: border-box }
section:has(h1) { padding: 16px }
h1 { margin: 0 0 8px; font-size: 20px; text-align: center }
h2 { margin: 16px 0 4px; font-size: 14px }
p { margin: 0; text-align: center }
.one, .two, .three { display: grid; gap: 8px }
.two { grid-template-columns: repeat(2, minmax(0, 1fr)) }
.three { grid-template-columns: repeat(3, minmax(0, 1fr)) }
figure { margin: 0 }
figure > b, figure > small { display: block; text-align: center }
figure > b { font-size: 13px }
figure > small { color: #4a6470 }
svg { display: block }`

const [bundle] = (await build({
  configFile: false,
  logLevel: 'warn',
  // the question bank brings the phone's dialogs along
  plugins: [vue(), icons({ compiler: 'vue3' })],
  define: { 'process.env.NODE_ENV': '"production"' },
  resolve: { alias: { '@': join(ROOT, 'src') } },
  build: {
    write: false,
    cssCodeSplit: false,
    lib: { entry: join(import.meta.dirname, 'inPage.ts'), formats: ['iife'], name: 'theory' },
  },
})) as Rolldown.RolldownOutput[]

const browser = await chromium.launch({ executablePath: path() })
const page = await browser.newPage({ viewport: { width: 480, height: 600 }, deviceScaleFactor: 2 })
await page.setContent(`<style>${STYLE}</style>`)
for (const file of bundle!.output)
  if (file.type === 'chunk') await page.addScriptTag({ content: file.code })
  else await page.addStyleTag({ content: String(file.source) })

const pictures = (await page.evaluate('theory.drawAll()')) as Picture[]
for (const { id, file } of pictures) {
  const target = join(FOLDER, file)
  mkdirSync(dirname(target), { recursive: true })
  const picture = sharp(await page.locator(`#${id}`).screenshot())
  await (
    file.endsWith('png')
      ? picture.png({ palette: true, colours: 16 })
      : picture.jpeg({ quality: 60, chromaSubsampling: '4:4:4' })
  ).toFile(target)
}
await browser.close()
console.log(pictures.length, 'pictures in', FOLDER)
