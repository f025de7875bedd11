// npm start: from a fresh clone to the running app.
import { installPackages, run } from './setup.js'

installPackages()
process.env.DESK_PORT ??= `${Number(process.env.PORT ?? 8080) + 1000}`
console.log('Building the app …')
run('npx', 'vite', 'build', '--logLevel', 'warn')
run('npx', 'tsx', 'server/main.ts', ...process.argv.slice(2))
