import { readFileSync } from 'node:fs'
import { APP_NAME } from '../../src/data/config'
import { html, Html } from '../ground/html'
import { PALETTE } from '../ground/page'
import { TITLES, type DeskTable } from './tables'

const STYLE = new Html(PALETTE + readFileSync(new URL('./desk.css', import.meta.url), 'utf8'))

const GROUPS = new Set(Object.values(TITLES).map(([group]) => group))
const CURRENT = new Html('aria-current="page"')

export const deskPage = (title: string, content: Html, table?: DeskTable): string =>
  html`<!doctype html>
    <html lang="zh-CN">
      <head>
        <meta charset="utf-8" />
        <meta name="viewport" content="width=device-width, initial-scale=1" />
        <title>${title} · ${APP_NAME}工作台</title>
        <link rel="icon" href="/static/svg/logo-icon.svg" />
        <style>
          ${STYLE}
        </style>
      </head>
      <body>
        <nav>
          <a class="home" href="/desk"><img src="/static/svg/logo-icon.svg" alt="" />工作台</a>
          ${[...GROUPS].map(
            (group) =>
              html`<h2>${group}</h2>
                ${Object.entries(TITLES)
                  .filter(([, [of]]) => of === group)
                  .map(
                    ([name, [, label]]) =>
                      html`<a href="/desk/${name}" title="${name}" ${name === table ? CURRENT : ''}>${label}</a>`,
                  )}`,
          )}
        </nav>
        <main>${content}</main>
      </body>
    </html>`.text
