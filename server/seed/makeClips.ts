/**
 * Makes the sample clips in `clips/`: `npx tsx server/seed/makeClips.ts`. They are committed, since it takes a browser
 * that records MP4.
 */
import { chromium } from '@playwright/test'
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import sharp from 'sharp'
import { createMp3Encoder } from 'wasm-media-encoders'
import { pause } from '../../src/data/pause'
import { ScoreStore } from '../scores/store'

/**
 * Samples per second, shared by the synthesis, the MP3 encoder and the browser's audio buffer.
 * Were one of them to differ, pitch and length would shift.
 */
const RATE = 44100
/** The first line of 欢乐颂 as [semitones above A4, beats]. */
const NOTES = [7, 7, 8, 10, 10, 8, 7, 5, 3, 3, 5, 7].map((pitch): [number, number] => [pitch, 1])
// The line now adds up to 16 beats: twelve single ones, then 1.5 + 0.5 + 2.
NOTES.push([7, 1.5], [5, 0.5], [5, 2])

const save = (name: string, content: Uint8Array) => writeFileSync(join(import.meta.dirname, 'clips', name), content)

/** The melody as soft plucked tones. */
function melody(seconds: number): Float32Array {
  // Holds 264600 samples for 6 seconds. The notes fill 16 of 17 beats, so the tail keeps its
  // initial zeros and the clip ends in silence.
  const sound = new Float32Array(seconds * RATE)
  const beat = seconds / 17
  let start = 0
  for (const [pitch, beats] of NOTES) {
    // Subtracting 12 sounds the tune an octave below the listed pitch: 7 gives 440 * 2^(-5/12),
    // about 330 Hz.
    const frequency = 440 * 2 ** ((pitch - 12) / 12)
    const length = Math.floor(beats * beat * RATE)
    for (let i = 0; i < length; i++) {
      const turn = (2 * Math.PI * frequency * i) / RATE
      // Ramps of 400 samples, about 9 ms, at both ends keep a note from clicking; the exponential
      // in between makes it fade like a plucked string.
      const loudness = Math.min(i / 400, (length - i) / 400, 1) * Math.exp((-2 * i) / RATE)
      // The three partials add up to at most 0.3 * 1.55 = 0.465, well inside the range of -1 to 1,
      // so nothing clips.
      sound[start + i] = 0.3 * loudness * (Math.sin(turn) + 0.4 * Math.sin(2 * turn) + 0.15 * Math.sin(3 * turn))
    }
    start += length
  }
  return sound
}

async function makeVoice() {
  const encoder = await createMp3Encoder()
  encoder.configure({ sampleRate: RATE, channels: 1, bitrate: 48 })
  // The encoder returns views of its own memory, which a later call may overwrite, hence the copy
  // of the first chunk before finalize runs.
  save('voice.mp3', Buffer.concat([encoder.encode([melody(6)]).slice(), encoder.finalize().slice()]))
}

async function makeFilm() {
  const browser = await chromium.launch({
    executablePath: process.env.CHROMIUM ?? '/usr/bin/chromium',
    args: ['--autoplay-policy=no-user-gesture-required'],
  })
  const page = await browser.newPage()
  // the compiler marks functions with a helper that the browser lacks
  await page.evaluate('globalThis.__name = (marked) => marked')
  const film = await page.evaluate(record, {
    sound: [...melody(10)],
    rate: RATE,
    beats: NOTES.map(([, beats]) => beats),
  })
  await browser.close()
  save('film.mp4', Buffer.from(film, 'base64'))
}

/** Runs in the browser: notes on a staff light up with the melody. */
async function record({ sound, rate, beats }: { sound: number[]; rate: number; beats: number[] }): Promise<string> {
  const canvas = Object.assign(document.createElement('canvas'), { width: 480, height: 270 })
  const pen = canvas.getContext('2d')!
  const audio = new AudioContext()
  const buffer = audio.createBuffer(1, sound.length, rate)
  buffer.copyToChannel(new Float32Array(sound), 0)
  const source = new AudioBufferSourceNode(audio, { buffer })
  const out = audio.createMediaStreamDestination()
  source.connect(out)
  // One stream carries both the drawn frames and the sound, so the recorder writes them into a
  // single film.
  const stream = new MediaStream([...canvas.captureStream(15).getTracks(), ...out.stream.getTracks()])
  const recorder = new MediaRecorder(stream, { mimeType: 'video/mp4', videoBitsPerSecond: 150_000 })
  const parts: Blob[] = []
  recorder.ondataavailable = ({ data }) => parts.push(data)

  // Staff steps for the 15 entries of NOTES, in the same order. 2 sits on the bottom line; 0 lies
  // below the staff and gets a short line of its own.
  const heights = [2, 2, 3, 4, 4, 3, 2, 1, 0, 0, 1, 2, 2, 1, 1]
  const started = audio.currentTime
  const draw = () => {
    // Must match the tempo of melody(10), 17 beats in 10 seconds. After one second this is 1.7, so
    // the second note is lit; from beat 16 on none is.
    const beat = ((audio.currentTime - started) / 10) * 17
    pen.fillStyle = '#eef7fb'
    pen.fillRect(0, 0, 480, 270)
    pen.fillStyle = '#15303b'
    for (let line = 0; line < 5; line++) pen.fillRect(24, 95 + line * 20, 432, 2)
    let at = 0
    beats.forEach((length, i) => {
      pen.fillStyle = beat >= at && beat < at + length ? '#ff8a3d' : '#15303b'
      pen.beginPath()
      // An end angle of 7 is more than a full turn, so the ellipse closes.
      pen.ellipse(48 + i * 27, 196 - heights[i]! * 10, 11, 8, -0.3, 0, 7)
      pen.fill()
      if (!heights[i]) pen.fillRect(32 + i * 27, 195, 32, 2)
      at += length
    })
  }
  draw()
  const timer = setInterval(draw, 66)
  recorder.start()
  source.start()
  await pause(10_000)
  // The recorder delivers its last data before the stop event, so `parts` is complete once this
  // promise resolves.
  const stopped = new Promise((done) => (recorder.onstop = done))
  recorder.stop()
  await stopped
  clearInterval(timer)
  const bytes = new Uint8Array(await new Blob(parts).arrayBuffer())
  // btoa wants one character per byte. Converting them one at a time avoids a single call with
  // more arguments than the engine accepts.
  return btoa(Array.from(bytes, (byte) => String.fromCharCode(byte)).join(''))
}

/** Two photographed pages, as rooms hold them. */
async function makeSheets() {
  const folder = mkdtempSync(join(tmpdir(), 'sheets-'))
  const scores = new ScoreStore(folder)
  for (const page of [1, 2]) {
    const picture = await scores.page(`Flute-album-${page}`)
    save(`sheet-${page}.png`, await sharp(picture).png({ palette: true, colours: 16 }).toBuffer())
  }
  // Close the engraver before its temporary folder is removed.
  scores.engraver.close()
  rmSync(folder, { recursive: true })
}

await makeVoice()
await makeFilm()
await makeSheets()
