// What a new machine lacks. Plain JavaScript on Node.js alone: nothing else is there yet.
import { spawnSync } from 'node:child_process'
import { createHash } from 'node:crypto'
import { existsSync, mkdirSync, readFileSync, renameSync, rmSync, writeFileSync } from 'node:fs'
import { delimiter, join } from 'node:path'
import { brotliDecompressSync } from 'node:zlib'

export const root = join(import.meta.dirname, '..')

/** Runs a command in the project's folder and ends this one when it fails. */
export function run(command, ...args) {
  const { status, error } = spawnSync(command, args, {
    cwd: root,
    stdio: 'inherit',
    shell: process.platform === 'win32',
  })
  if (error) console.error(`${command}: ${error.message}`)
  if (status !== 0) process.exit(status ?? 1)
}

/** Packages, when those that are there are of another lock file. A file that was only touched is no reason to go online. */
export function installPackages() {
  const mark = join(root, 'node_modules/.installed')
  const wanted = createHash('sha256')
    .update(readFileSync(join(root, 'package-lock.json')))
    .digest('hex')
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return
  console.log('Installing packages …')
  run('npm', 'ci', '--loglevel=error')
  writeFileSync(mark, wanted)
}

const has = (program) => (process.env.PATH ?? '').split(delimiter).some((folder) => existsSync(join(folder, program)))
/** `tools/build/chromium.ts` looks for the same ones. */
const hasBrowser = () => ['chromium', 'chromium-browser', 'google-chrome'].some(has)
const quiet = (command, ...args) => spawnSync(command, args, { stdio: ['ignore', 'ignore', 'inherit'] }).status === 0

/** Debian's packages, where that is what runs here. */
function install(...packages) {
  const wanted = packages.filter(Boolean)
  if (!wanted.length || !has('apt-get') || process.getuid?.() !== 0) return
  console.log(`Installing ${wanted.join(' and ')} …`)
  process.env.DEBIAN_FRONTEND = 'noninteractive'
  quiet('apt-get', 'update', '-qq')
  quiet('apt-get', 'install', '-y', '-qq', '--no-install-recommends', ...wanted)
}

/** A browser for the tests: one on PATH, else Debian's package, else the test tool's own. */
export function installBrowser() {
  if (process.env.CHROMIUM) return
  const chinese = existsSync('/usr/share/fonts/opentype/noto/NotoSansCJK-Regular.ttc')
  install(!hasBrowser() && 'chromium', !chinese && 'fonts-noto-cjk')
  if (!hasBrowser()) run('npx', 'playwright', 'install', 'chromium')
}

const OLDER = ['109.0.6', '123.0.1']

/** Chromium as it is on older phones. There is none for other systems; without it, its tests are skipped. */
export function installOlderBrowsers() {
  if (process.platform !== 'linux' || process.arch !== 'x64') return
  for (const version of OLDER) {
    const browser = join(root, `node_modules/.cache/chromium-${version.split('.')[0]}`)
    if (existsSync(browser)) continue
    console.log(`Fetching Chromium ${version} …`)
    const folder = `${browser}.new`
    const file = (name) => join(folder, name)
    mkdirSync(folder, { recursive: true })
    const isHere =
      quiet('npm', 'pack', `@sparticuz/chromium@${version}`, '--loglevel=error', '--pack-destination', folder) &&
      quiet('tar', '-xzf', file(`sparticuz-chromium-${version}.tgz`), '-C', folder, 'package/bin/chromium.br')
    if (isHere) {
      writeFileSync(file('chromium'), brotliDecompressSync(readFileSync(file('package/bin/chromium.br'))), {
        mode: 0o755,
      })
      renameSync(file('chromium'), browser)
    }
    rmSync(folder, { recursive: true })
  }
}

/** Instruments that the bench lets play. */
export function installInstruments() {
  const sounds = existsSync('/usr/share/sounds/sf2/TimGM6mb.sf2')
  install(!has('fluidsynth') && 'fluidsynth', !sounds && 'timgm6mb-soundfont')
}

/** The engine of every iPhone. Without it, its one test is skipped. */
export function installWebKit() {
  if (has('WebKitWebDriver') && has('Xvfb') && existsSync('/usr/lib/python3/dist-packages/gi')) return
  const sound = ['gstreamer1.0-plugins-good', 'gstreamer1.0-plugins-bad']
  install('webkit2gtk-driver', 'gir1.2-webkit2-4.1', 'python3-gi', 'xvfb', ...sound)
}
