// @vitest-environment happy-dom
import { expect, it } from 'vitest'
import { webAddress } from './address'

// The URL parser drops spaces and control characters in front and line breaks anywhere, so the
// disguised spellings still come out as `javascript:`.
it.each([
  ['https://example.com/a?b=1', 'https://example.com/a?b=1'],
  ['HTTP://example.com', 'http://example.com/'],
  ['/agreement?userId=1', 'http://app.test/agreement?userId=1'],
  ['javascript:alert(1)', undefined],
  [' JavaScript:alert(1)', undefined],
  ['java\nscript:alert(1)', undefined],
  ['\u0001javascript://example.com/%0aalert(1)', undefined],
  ['data:text/html,<script>alert(1)</script>', undefined],
  ['blob:http://app.test/1', undefined],
  ['vbscript:x', undefined],
  ['file:///etc/passwd', undefined],
  ['market://details?id=x', undefined],
  ['https://', undefined],
])('reads %j as %s', (text, address) => {
  // Gives the relative case its base, and makes `http:` the app's own protocol, so `file:` counts
  // as foreign here.
  window.location.href = 'http://app.test/#/pages/find/find'
  expect(webAddress(text)).toBe(address)
})
