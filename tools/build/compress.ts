import { readFile, readdir, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import type { Plugin } from 'vite'

const compressed = promisify(brotliCompress)

/** Puts a compressed copy beside everything built that is read, not looked at; the server sends that where it is understood. */
export const compress = (): Plugin => {
  let folder = ''
  return {
    name: 'compress',
    apply: 'build',
    configResolved(config) {
      folder = config.build.outDir
    },
    async writeBundle() {
      const files = await readdir(folder, { recursive: true })
      await Promise.all(
        files
          .filter((file) => /\.(js|css|wasm|json)$/.test(file))
          .map(async (file) => {
            const content = await readFile(join(folder, file))
            const options = { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }
            if (content.length > 1000) await writeFile(join(folder, `${file}.br`), await compressed(content, options))
          }),
      )
    },
  }
}
