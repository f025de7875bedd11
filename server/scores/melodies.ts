import { barReader } from './notation'
import { majorSignature, pitchOf } from './pitch'
import type { Bar, Metre } from './sheet'

export interface Melody {
  signature: number
  metre: Metre
  bars: Bar[]
}

/** Metre, key and notes. All are our own or in the public domain. */
const MELODIES: Record<string, string> = {
  欢乐颂:
    '4/4 C E2E2F2G2|G2F2E2D2|C2C2D2E2|E3DD4|E2E2F2G2|G2F2E2D2|C2C2D2E2|D3CC4|D2D2E2C2|D2EFE2C2|D2EFE2D2|C2D2G,4|E2E2F2G2|G2F2E2D2|C2C2D2E2|D3CC4',
  小星星: '2/4 C |:C2C2|G2G2|A2A2|G4|F2F2|E2E2|D2D2|C4:|:G2G2|F2F2|E2E2|D4:|C2C2|G2G2|A2A2|G4|F2F2|E2E2|D2D2|C4',
  友谊地久天长:
    '4/4 F C2|F3FF2A2|G3FG2A2|F3FA2c2|d6d2|c3AA2F2|G3FG2A2|F3DD2C2|F6d2|c3AA2F2|G3FG2d2|c3AA2c2|d6d2|c3AA2F2|G3FG2A2|F3DD2C2|F6',
  绿袖子:
    '6/8 Am A|c2de3/2f/2e|d2BG3/2A/2B|c2AA3/2^G/2A|B2^GE2A|c2de3/2f/2e|d2BG3/2A/2B|c3/2B/2A^G3/2^F/2^G|A3-A3|g3g3/2f/2e|d2BG3/2A/2B|c2AA3/2^G/2A|B2^GE3|g3g3/2f/2e|d2BG3/2A/2B|c3/2B/2A^G3/2^F/2^G|A3-A2',
  小步舞曲:
    '3/4 G |:d2GABc|d2G2G2|e2cdef|g2G2G2|c2dcBA|B2cBAG|F2GABG|A6|d2GABc|d2G2G2|e2cdef|g2G2G2|c2dcBA|B2cBAG|A2BAGF|G6:|',
  摇篮曲: '3/4 F AA|c3AA2|c4Ac|f2e3d|d2c2GA|B2G2GA|B4GB|edc2e2|f4FF|f4dB|c4AF|B2c2d2|c4FF|f4dB|c4AF|B2A2G2|F4',
  茉莉花:
    '4/4 C E2EGAccA|G2GAG4|E2EGAccA|G2GAG4|G2G2G2EG|A2A2G4|E2DEG2ED|C2CDC4|EDCED3E|G2AcG4|D2EGDECA,|G,4A,2C2|D3ECDCA,|G,8',
  划船: '6/8 C C3C3|C2DE3|E2DE2F|G6|cccGGG|EEECCC|G2FE2D|C6',
  布谷鸟: '3/4 C G2E2z2|G2E2z2|D2C2D2|C4z2|D2D2E2|F2D2z2|E2E2F2|G2E2z2|G2E2z2|G2E2z2|F2E2D2|C4z2',
  山谷回声: '4/4 F z2F2A2c2|c4z4|z2A2G2F2|G4z4|z2G2B2d2|d4z4|z2c2B2G2|A4z4|z8|z2F2A2c2|c2B2A2G2|F4z4',
  晚风圆舞曲: '3/4 G B4A2|G6-|G2A2B2|d6-|d2z2d2|e4d2|B6-|B4z2|c4B2|A6-|A2B2c2|B6-|B2z2G2|A4F2|G6-|G6',
  放学路上: '4/4 G D2|G2A2B2G2|d4z2c2|B2A2G2A2-|A4z2D2|G2A2B2d2-|d2e2d2B2|A2B2A2F2|G6',
}

export function melodyOf(name: string): Melody | undefined {
  const text = MELODIES[name]
  if (!text) return
  const [metre = '', key = '', notes = ''] = text.split(' ')
  const [beats, unit] = metre.split('/').map(Number)
  const signature = majorSignature(pitchOf(key)) - (key.endsWith('m') ? 3 : 0)
  return { signature, metre: [beats!, unit!], bars: barsOf(notes, signature) }
}

function barsOf(text: string, signature: number): Bar[] {
  const read = barReader(signature, 4)
  const bars: Bar[] = []
  let start = false
  for (const part of text.split(/(:?\|:?)/)) {
    if (part.includes('|')) {
      if (part.startsWith(':')) bars.at(-1)!.repeat = { ...bars.at(-1)!.repeat, end: true }
      start = part.endsWith(':')
      continue
    }
    if (!part) continue
    bars.push({ staves: [read(part)], ...(start && { repeat: { start } }) })
    start = false
  }
  return bars
}
