import type { Plugin, Rolldown } from 'vite'
import { FIRST_FILES, source } from './firstFiles.ts'

const SCORE_PAGE = '/hybrid/html/pages/music/index.html'

/** What the start of a page asks for by and by: from here on nobody could ask for it sooner. */
const NEXT: Record<string, string[]> = {
  '/index.html': FIRST_FILES,
  [SCORE_PAGE]: ['webviews/music/page/showPiece.ts', 'phone/plugins/des.ts'].map(source),
}

/** A browser paints nothing before it has all styles. For no medium they hold up no cover; the page turns them on. */
const offAtFirst = (html: string) =>
  html.replace(
    /<link rel="stylesheet"([^>]*)>/g,
    '<link rel="preload" as="style"$1><link rel="stylesheet" media="none"$1>',
  )

/** A page names what its start will ask for, so that the line brings it all at once, not one after the other. */
export const ahead = (): Plugin => ({
  name: 'ahead',
  apply: 'build',
  transformIndexHtml: {
    order: 'post',
    handler(html, { path, bundle = {} }) {
      const next = NEXT[path]
      if (!next) return []
      const chunks = Object.values(bundle).filter((file): file is Rolldown.OutputChunk => file.type === 'chunk')
      const wanted = new Set(chunks.filter(({ facadeModuleId }) => next.includes(facadeModuleId ?? '')))
      for (const { imports } of wanted)
        for (const chunk of chunks) if (imports.includes(chunk.fileName)) wanted.add(chunk)
      const files = [...wanted].flatMap((chunk) => [chunk.fileName, ...(chunk.viteMetadata?.importedCss ?? [])])
      const tags = [...new Set(files)]
        .filter((file) => !html.includes(file))
        .map((file) => {
          // a style that is only fetched doesn't take its place yet
          const kind = file.endsWith('.css') ? { rel: 'preload', as: 'style' } : { rel: 'modulepreload' }
          return { tag: 'link', injectTo: 'head' as const, attrs: { ...kind, crossorigin: true, href: `/${file}` } }
        })
      return { html: path === SCORE_PAGE ? offAtFirst(html) : html, tags }
    },
  },
})
