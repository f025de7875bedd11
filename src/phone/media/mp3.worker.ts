import { startMp3File } from './mp3File'

export type ToEncoder = { start: number } | { add: Float32Array } | 'finish'

let file: ReturnType<typeof startMp3File>

self.onmessage = async ({ data }: MessageEvent<ToEncoder>) => {
  if (data === 'finish') self.postMessage((await file).finish())
  else if ('start' in data) file = startMp3File(data.start)
  else (await file).add(data.add)
}
