// npm run bench: from a fresh clone to the app's figures.
import { installBrowser, installInstruments, installPackages, run } from './setup.js'

installPackages()
installBrowser()
installInstruments()
run('npx', 'tsx', 'tools/bench/main.ts', ...process.argv.slice(2))
