/**
 * The address of a web page, as a browser reads it: https, http, or a place of the app's own. Anything else is none; a
 * script for an address, say out of a link, would run as the app.
 */
export function webAddress(text: string): string | undefined {
  try {
    const { protocol, href } = new URL(text, document.baseURI)
    return ['https:', 'http:', location.protocol].includes(protocol) ? href : undefined
  } catch {
    return undefined
  }
}
