// npm test: every check there is, on a new machine too.
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { installBrowser, installPackages, installWebKit, run } from './setup.js'

console.log('Every check there is, then the app in a browser. That takes some minutes, more the first time.')
installPackages()
installBrowser()
installWebKit()
run('npm', 'run', 'check', '--silent')

// a build and data of its own, so that a running app is left alone
const own = mkdtempSync(join(tmpdir(), 'vexa-test-'))
process.on('exit', () => rmSync(own, { recursive: true, force: true }))
process.env.BUILD_DIR ??= join(own, 'dist')
process.env.DATA_DIR ??= join(own, 'data')
console.log('Building the app …')
run('npx', 'vite', 'build', '--logLevel', 'warn')
console.log('Trying it in a browser …')
run('npx', 'playwright', 'test', ...process.argv.slice(2))
