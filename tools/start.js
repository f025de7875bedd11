// npm start: from a fresh clone to the running app. npm run bench: to its figures.
import { installBrowser, installInstruments, installPackages, run } from './setup.js'

installPackages()
const [first, ...rest] = process.argv.slice(2)
if (first === '--bench') {
  installBrowser()
  installInstruments()
  run('npx', 'tsx', 'tools/bench/main.ts', ...rest)
} else {
  process.env.DESK_PORT ??= `${Number(process.env.PORT ?? 8080) + 1000}`
  console.log('Building the app …')
  run('npx', 'vite', 'build', '--logLevel', 'warn')
  run('npx', 'tsx', 'server/main.ts', ...process.argv.slice(2))
}
