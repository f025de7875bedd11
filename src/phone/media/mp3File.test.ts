/*
 * Checks that the info frame in front of an encoded file states its true sample count and length,
 * for a short, a rounded-up and an empty input.
 */
import { expect, it } from 'vitest'
import { startMp3File } from './mp3File'

it.each([
  ['less than a frame', 500, 64_000, 64],
  ['a second, odd bit rate', 48_000, 90_000, 96],
  ['nothing', 0, 64_000, 64],
])('tells the true length: %s', async (_case, samples, wish, kbps) => {
  const file = await startMp3File(wish)
  for (let at = 0; at < samples; at += 1000) file.add(new Float32Array(Math.min(1000, samples - at)))
  const bytes = Buffer.from(await file.finish().arrayBuffer())

  const frames = bytes.readUInt32BE(29)
  // Two 12-bit numbers share the three bytes from 162.
  const [delay, padding] = [bytes.readUInt16BE(162) >> 4, bytes.readUInt16BE(163) & 0xfff]
  expect(frames * 1152 - delay - padding).toBe(samples)
  expect(bytes.readUInt32BE(33)).toBe(bytes.length)
  // 1152 samples last 24 ms, which at 64 kbps makes 192 bytes.
  expect(192 + frames * 3 * kbps).toBe(bytes.length)
  expect(bytes.readUInt16BE(192)).toBe(0xfffb) // the first true frame follows
})
