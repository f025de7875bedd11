export const RATE = 48_000

/** In seconds from the start of the sound. */
export interface Played {
  pitch: number
  start: number
  length: number
}

/** What a microphone would have heard of clicks and notes, as a sound file. */
export function soundOf(notes: Played[], clicks: number[]): Buffer {
  const end = Math.max(...notes.map(({ start, length }) => start + length)) + 1
  const samples = new Int16Array(end * RATE)
  const add = (start: number, length: number, level: (time: number) => number) => {
    const from = Math.round(start * RATE)
    for (let i = 0; i < length * RATE; i++) samples[from + i]! += 32767 * level(i / RATE)
  }
  // no room is silent
  for (let i = 0; i < samples.length; i++) samples[i] = 60 * (Math.random() - 0.5)
  // as high as the app's own
  for (const click of clicks)
    add(click, 0.04, (time) => 0.4 * Math.exp(-time / 0.008) * Math.sin(2 * Math.PI * 2318 * time))
  for (const { pitch, start, length } of notes) {
    const turn = 2 * Math.PI * 440 * 2 ** ((pitch - 69) / 12)
    add(start, length, (time) => {
      const tone = [1, 0.5, 0.25].reduce((sum, loudness, n) => sum + loudness * Math.sin((n + 1) * turn * time), 0)
      return 0.15 * Math.min(1, time / 0.02, (length - time) / 0.04) * tone
    })
  }
  return wav(samples)
}

/** One channel. */
export function wav(samples: Int16Array): Buffer {
  const header = Buffer.alloc(44)
  header.write('RIFF')
  header.writeUInt32LE(36 + samples.byteLength, 4)
  header.write('WAVEfmt ', 8)
  header.writeUInt32LE(16, 16)
  header.writeUInt16LE(1, 20)
  header.writeUInt16LE(1, 22)
  header.writeUInt32LE(RATE, 24)
  header.writeUInt32LE(2 * RATE, 28)
  header.writeUInt16LE(2, 32)
  header.writeUInt16LE(16, 34)
  header.write('data', 36)
  header.writeUInt32LE(samples.byteLength, 40)
  return Buffer.concat([header, Buffer.from(samples.buffer)])
}
