// npm run check: format, lint, types and unit tests side by side. What hasn't changed since the last time isn't read again.
import { spawn } from 'node:child_process'
import { join } from 'node:path'
import { root } from './setup.js'

const CACHE = 'node_modules/.cache'
const CHECKS = {
  format: ['prettier', '--check', '.', '--log-level=warn', '--cache'],
  lint: ['eslint', '.', '--cache', '--cache-location', `${CACHE}/eslint/`],
  types: ['vue-tsc', '--noEmit', '--incremental', '--tsBuildInfoFile', `${CACHE}/types`],
  tests: ['vitest', 'run', '--reporter=dot'],
}

/** Says what a check had to say once it is over, so that none talks into another. */
const check = ([name, [program, ...words]]) =>
  new Promise((resolve) => {
    const begin = Date.now()
    const child = spawn(join(root, 'node_modules/.bin', program), words, {
      cwd: root,
      shell: process.platform === 'win32',
      env: { ...process.env, ...(process.stdout.isTTY ? { FORCE_COLOR: '1' } : { NO_COLOR: '1' }) },
    })
    const said = []
    for (const stream of [child.stdout, child.stderr]) stream.on('data', (piece) => said.push(piece))
    child.on('error', (error) => said.push(Buffer.from(`${error.message}\n`)))
    child.on('close', (status) => {
      const seconds = ((Date.now() - begin) / 1000).toFixed(1)
      console.log(`${status === 0 ? '✓' : '✗'} ${name} (${seconds} s)`)
      const words = Buffer.concat(said).toString()
      if (status !== 0) process.stdout.write(words)
      else if (name === 'tests') console.log(words.trimEnd().split('\n').slice(-4).join('\n'))
      resolve(status === 0)
    })
  })

console.log(`Checking ${Object.keys(CHECKS).join(', ')}, side by side. Each says when it is done …`)
const held = await Promise.all(Object.entries(CHECKS).map(check))
if (held.includes(false)) process.exit(1)
