import { plugins } from '@/phone'
import { asResourceLoad } from '@/services/files'

/** What the app brings along for the phone: the built-in catalogues. */
export const registerResourceBundle = () =>
  plugins.register('tolvResourceBundle', () => ({
    ResourceBundle: async (folder) => JSON.stringify(await asResourceLoad(folder)),
  }))
