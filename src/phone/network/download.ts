import type { Files } from '../files/contract'
import { send } from './connection'
import type { Download, OnProgress } from './contract'
import { silence } from './silence'

/** The whole body. A compressed one grows past its announced length, which then says nothing. */
export function received(answer: Response, onProgress: OnProgress): Promise<Blob> {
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

const ENDINGS: Record<string, string> = { 'text/html': '.html', 'application/json': '.json' }

/** A network that asks to sign in, or a gateway in trouble, answers for the server and says that all is well. */
function isOfOthers(answer: Response, target: string) {
  const ending = ENDINGS[answer.headers.get('content-type')?.split(';')[0] ?? '']
  return ending !== undefined && !target.endsWith(ending)
}
const SIGN_IN_FIRST = 511

/** A transfer that stands still for so long is lost. */
const STANDSTILL = 60_000

export const downloadInto =
  (files: Files): Download =>
  (url, target, { answerWithin = 60_000, onProgress = () => {} } = {}) => {
    const stop = new AbortController()
    const { expectWithin, end } = silence(() => stop.abort())
    const heard: OnProgress = (bytes) => {
      expectWithin(STANDSTILL)
      onProgress(bytes)
    }

    async function run() {
      expectWithin(answerWithin)
      const answer = await send(url, { signal: stop.signal })
      expectWithin(STANDSTILL)
      const status = answer.status === 200 && isOfOthers(answer, target) ? SIGN_IN_FIRST : answer.status
      if (status === 200) await files.write(target, await received(answer, heard))
      else void answer.body?.cancel()
      return { status }
    }
    const finished = run()
      .catch(() => ({ status: 0 }))
      .finally(end)
    return { finished, abort: () => stop.abort() }
  }
