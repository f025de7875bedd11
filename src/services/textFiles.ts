import { plugins, type TextFiles } from '@/phone'

let handler: Promise<TextFiles> | undefined

/** One object for the whole app, made on first use. */
const loadOriginHandler = () => (handler ??= plugins.create('tolvSoundfontWriteRead'))

/** Large texts, through the makers' own plugin. Paths are full paths. */
export const OriginFileHandler = {
  loadOriginHandler,

  /** Replaces the file's text; rejects when the plugin could not write it. */
  async writeFile(path: string, text: string): Promise<void> {
    const written = await (await loadOriginHandler()).writeTextstrText2Write(path, text)
    if (!written) throw undefined
  },

  /** Rejects when there is no such file. */
  async readFile(path: string): Promise<string> {
    return JSON.parse(await (await loadOriginHandler()).readAsText(path)).strText
  },

  /** Takes out written escapes of line breaks and tabs, not the characters themselves. */
  decodeFromC: (text: string) => text.replace(/\\[nrt]/g, ''),
}
