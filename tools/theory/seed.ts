// Writes the theory app's example data with questions of its bank: npx tsx tools/theory/seed.ts
import { writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { format, resolveConfig } from 'prettier'
import { runnerImport } from 'vite'

const root = join(import.meta.dirname, '../..')
const { module } = await runnerImport<typeof import('./examples')>(join(import.meta.dirname, 'examples.ts'), {
  configFile: false,
  resolve: { alias: { '@': join(root, 'src') } },
})
const { papers, daily } = module
const target = join(root, 'server/seed/theory.json')
const text = JSON.stringify({ papers, daily })
writeFileSync(target, await format(text, { ...(await resolveConfig(target)), filepath: target }))
