/** The encoder's own delay, in samples. */
const DELAY = 576
const SAMPLES_IN_FRAME = 1152
const SIZE = 192

/**
 * The frame in front of an MP3 of one channel at 48000 Hz and a constant bit rate. From it players know the true start
 * and length, and leave out what the encoder added at both ends.
 */
export function infoFrame({ samples, bytes, kbps }: { samples: number; bytes: number; kbps: number }) {
  const frame = new Uint8Array(SIZE)
  const view = new DataView(frame.buffer)
  const text = (at: number, letters: string) => frame.set(new TextEncoder().encode(letters), at)
  const frames = bytes / (3 * kbps)

  view.setUint32(0, 0xfffb54c0) // an ordinary frame of 64 kbit/s, but silent
  text(21, 'Info')
  view.setUint32(25, 0b1111) // the four fields that follow are there
  view.setUint32(29, frames)
  view.setUint32(33, SIZE + bytes)
  for (let percent = 0; percent < 100; percent++) frame[37 + percent] = (percent * 256) / 100
  text(141, 'LAME3.100')
  frame[150] = 1 // constant bit rate
  frame[161] = Math.min(kbps, 255)
  const padding = frames * SAMPLES_IN_FRAME - DELAY - samples
  view.setUint32(162, ((DELAY << 12) | padding) << 8)
  view.setUint32(169, SIZE + bytes)
  return frame
}
