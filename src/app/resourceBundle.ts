import { plugins } from '@/phone'
import { asResourceLoad } from '@/services/files'

/** What the app brings along for the phone: the built-in catalogues. */
export const registerResourceBundle = () =>
  plugins.register('tolvResourceBundle', () => ({
    ResourceBundle: async () => JSON.stringify(await asResourceLoad()),
  }))
