import type { FastifyReply } from 'fastify'
import { APP_NAME } from '../../src/data/config'
import { html, Html } from './html'

/** The colours of all pages that the server sends, which stand before their own styles. */
export const PALETTE = `
:root { --ink: #15303b; --ink-2: #4a6470; --line: #d8e3e7; --ground: #f2f6f7; --lake: #0b6e8e; --sky: #61c8e8;
  --sky-tint: #e3f5fb; --wrong: #c23a22 }
`

const STYLE = new Html(`${PALETTE}
:root { color-scheme: only light }
* { box-sizing: border-box }
body { margin: 0; background: var(--ground); color: var(--ink); text-wrap: pretty; -webkit-text-size-adjust: 100%;
  font: 1rem/1.7 -apple-system, 'PingFang SC', 'HarmonyOS Sans SC', 'MiSans', 'Noto Sans SC', 'Noto Sans CJK SC', sans-serif }
main { max-width: 640px; margin: 0 auto; padding: 16px 16px calc(32px + env(safe-area-inset-bottom)) }
article { background: #fff; border-radius: 12px; padding: 24px 20px; overflow-wrap: anywhere }
h1 { margin: 0 0 4px; font-size: 1.44em; line-height: 1.4 }
h2 { margin: 28px 0 4px; padding-top: 24px; border-top: 1px solid var(--line); font-size: 1.06em }
p { margin: 8px 0 0 }
ul { margin: 8px 0 0; padding-left: 20px }
li + li { margin-top: 4px }
a { color: var(--lake) }
.quiet { color: var(--ink-2); font-size: 0.875em }
.button { display: block; width: 100%; margin-top: 24px; padding: 10px 24px; border: 0; border-radius: 999px;
  background: var(--sky); color: var(--ink); font: inherit; font-weight: 600; text-align: center; text-decoration: none }
form + form .button, .button + .button, .button + form .button { margin-top: 12px }
.other { background: #fff; box-shadow: inset 0 0 0 1px var(--line) }
label { display: block; margin-top: 16px }
input { width: 100%; margin-top: 4px; padding: 10px 14px; border: 1px solid #7b929c; border-radius: 6px; color: inherit;
  font: inherit }
`)

export const FORM_SCRIPT = '/webHost/form.js'

/** The one template of the web host's pages. They open in a browser and inside the app. */
export const page = (title: string, content: Html): string => {
  const { text } = html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1, viewport-fit=cover" />
        <title>${title} · ${APP_NAME}</title>
        <style>
          ${STYLE}
        </style>
        <script src="${FORM_SCRIPT}" defer></script>
      </head>
      <body>
        <main>
          <article>
            <h1>${title}</h1>
            ${content}
          </article>
        </main>
      </body>
    </html>`
  return text
}

export const send = (reply: FastifyReply, text: string) => reply.type('text/html; charset=utf-8').send(text)
