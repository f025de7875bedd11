/** Markup whose values were escaped. */
export class Html {
  constructor(readonly text: string) {}
}

const ESCAPED: Record<string, string> = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;', "'": '&#39;' }

function markup(value: unknown): string {
  if (value instanceof Html) return value.text
  if (Array.isArray(value)) return value.map(markup).join('')
  return String(value ?? '').replace(/[&<>"']/g, (sign) => ESCAPED[sign]!)
}

/** Every value is escaped, except markup that came from here itself; lists are joined. */
export const html = (texts: TemplateStringsArray, ...values: unknown[]): Html =>
  new Html(texts.map((text, i) => (i ? markup(values[i - 1]) : '') + text).join(''))
