import type { Files } from '../files/contract'
import { send } from './connection'
import type { Download, OnProgress } from './contract'

/** The whole body. A compressed one grows past its announced length, which then says nothing. */
function received(answer: Response, onProgress: OnProgress): Promise<Blob> {
  const announced = Number(answer.headers.get('content-length') ?? 0)
  let done = 0
  const counter = new TransformStream<Uint8Array, Uint8Array>({
    transform(piece, out) {
      done += piece.length
      onProgress({ done, total: done > announced ? 0 : announced })
      out.enqueue(piece)
    },
  })
  return new Response(answer.body?.pipeThrough(counter)).blob()
}

export const downloadInto =
  (files: Files): Download =>
  (url, target, { answerWithin = 60_000, onProgress = () => {} } = {}) => {
    const stop = new AbortController()

    async function run() {
      const late = answerWithin ? setTimeout(() => stop.abort(), answerWithin) : undefined
      const answer = await send(url, { signal: stop.signal }).finally(() => clearTimeout(late))
      if (answer.status === 200) await files.write(target, await received(answer, onProgress))
      else void answer.body?.cancel()
      return { status: answer.status }
    }
    return { finished: run().catch(() => ({ status: 0 })), abort: () => stop.abort() }
  }
