import type { Plugin } from 'postcss'

const round = (n: number) => String(+n.toFixed(6))

/**
 * rpx → vmin in every style sheet: a phone lying down shows more, not larger. In Vant's own sheets also px → the app's
 * units (Vant draws for a window of 375 px), so that its widgets grow with the window and the text size, and take the
 * tablet's units like everything else.
 */
export const rpx = (): Plugin => ({
  postcssPlugin: 'rpx',
  Declaration(d) {
    if (d.value.includes('rpx')) {
      d.value = d.value.replace(/(-?\d*\.?\d+)rpx\b/g, (_, n) => round(n / 7.5) + 'vmin')
    } else if (d.prop === 'src') {
      // the sheet holds its icons; a second copy lies at another host, which pages may not ask
      d.value = d.value.replace(/,\s*url\(["']?\/\/.*/, '')
    } else if (!d.value.includes('url(') && /[\\/]vant[\\/]/.test(d.source?.input.file ?? '')) {
      const hairlineOrPill = (n: number) => Math.abs(n) <= 1 || Math.abs(n) >= 999
      const unit = /font-size|line-height/.test(d.prop) ? '--t' : '--u'
      d.value = d.value.replace(/(-?\d*\.?\d+)px\b/g, (px, n) =>
        hairlineOrPill(n) ? px : `calc(${round(n * 2)} * var(${unit}))`,
      )
    }
  },
})
