// npm start: from a fresh clone to the running app.
import { installPackages, run } from './setup.js'

installPackages()
run('npx', 'vite', 'build', '--logLevel', 'warn')
run('npx', 'tsx', 'server/main.ts', ...process.argv.slice(2))
