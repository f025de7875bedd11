import { expect, it } from 'vitest'
import { html } from './html'

it('escapes every value but its own markup', () => {
  const name = `<img src=x onerror="go('/')">&`
  const escaped = '&lt;img src=x onerror=&quot;go(&#39;/&#39;)&quot;&gt;&amp;'
  const list = [html`<b>${name}</b>`, html`<i>${1}</i>`, undefined]
  expect(html`<a title="${name}">${list}</a>`.text).toBe(`<a title="${escaped}"><b>${escaped}</b><i>1</i></a>`)
})
