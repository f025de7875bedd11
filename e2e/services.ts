import vue from '@vitejs/plugin-vue'
import icons from 'unplugin-icons/vite'
import { fileURLToPath } from 'node:url'
import type { Frame, Page } from '@playwright/test'
import { build, type Rollup } from 'vite'

const src = fileURLToPath(new URL('../src', import.meta.url))

/** One script with a module of the app's services, which becomes the global of the given name. */
export async function bundle(module: string, name: string): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    plugins: [vue(), icons({ compiler: 'vue3' })],
    resolve: { alias: { '@': src } },
    define: { 'process.env.NODE_ENV': '"production"' },
    build: { write: false, lib: { entry: `${src}/services/${module}`, formats: ['iife'], name } },
  })
  return (built as Rollup.RollupOutput[])[0]!.output[0].code
}

/** A document over the app's phone that has the script to itself. */
export async function run(page: Page, script: string): Promise<Frame> {
  await page.route('**/services.html', (route) => route.fulfill({ contentType: 'text/html', body: '<!doctype html>' }))
  await page.evaluate(
    () =>
      new Promise((loaded) => {
        const frame = Object.assign(document.createElement('iframe'), { name: 'services', src: '/services.html' })
        frame.onload = loaded
        document.body.append(frame)
      }),
  )
  const frame = page.frame('services')!
  await frame.addScriptTag({ content: script })
  return frame
}
