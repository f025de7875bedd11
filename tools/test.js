// npm test: every check there is, on a new machine too.
import { installBrowser, installOlderBrowsers, installPackages, installWebKit, run } from './setup.js'

console.log('Every check there is, then the app in a browser. That takes some minutes, more the first time.')
installPackages()
installBrowser()
installOlderBrowsers()
installWebKit()
run('npm', 'run', 'check', '--silent')
console.log('Building the app and trying it in a browser …')
run('npx', 'playwright', 'test', ...process.argv.slice(2))
