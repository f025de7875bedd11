import { arriving } from '../arriving'
import { phoneError } from '../error'
import type { Files } from '../files/contract'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import { cipher, decipher } from './cipher'
import type { Plugins, PluginTable } from './contract'
import { textFiles } from './textFiles'

type Makers = { [N in keyof PluginTable]?: () => PluginTable[N] | Promise<PluginTable[N]> }

/** What the app adds, for all documents. */
const registered: Makers = {}

export function pluginsFor(scope: Scope, files: Files, settings: PhoneSettings): Plugins {
  const own: Makers = {
    async tolvSoundEngine() {
      const { loadHearing, soundEngine } = await import('./soundEngine')
      await loadHearing()
      return soundEngine(scope, files)
    },
    tolvSoundfontWriteRead: () => textFiles(files, (text) => decipher(text, settings)),
    tolvCryptor: () => cipher(settings),
    tolvScreenRecord: async () => (await import('./screenRecord')).screenRecord(scope, files),
    rtcsdk: async () => (await import('./videoRoom')).videoRoom(scope, settings),
  }
  return {
    async create(name) {
      const make = registered[name] ?? own[name]
      if (!make) throw phoneError('missing', `no plugin ${name}`)
      return arriving(Promise.resolve(make()))
    },
    register(name, make) {
      registered[name] = make as Makers[typeof name]
    },
  }
}
