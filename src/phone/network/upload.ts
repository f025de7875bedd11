/*
 * Sends a stored file together with form fields as one POST and tells how much has gone out. `run`
 * reads the file through its address, builds the form and leaves the sending to `post`. `finished`
 * never rejects: what fails on the way ends as status 0 with an empty text.
 */
import { lastPart } from '@/data/paths'
import type { Files } from '../files/contract'
import { needConnection } from './connection'
import type { Upload } from './contract'
import { silence } from './silence'

/** `fetch` tells no progress of what it sends. */
function post(
  url: string,
  form: FormData,
  stop: AbortSignal,
  { timeout = 60_000, onProgress, headers = {} }: NonNullable<Parameters<Upload>[2]>,
) {
  const call = new XMLHttpRequest()
  const { expectWithin, end } = silence(() => call.abort())
  return new Promise<{ status: number; text: string }>((resolve) => {
    // `loadend` follows success, error and abort alike, so the promise settles without a reject;
    // after the last two the status is 0.
    call.onloadend = () => {
      end()
      resolve({ status: call.status, text: call.responseText })
    }
    call.upload.onprogress = ({ loaded, total, lengthComputable }) => {
      expectWithin(timeout)
      onProgress?.({ done: loaded, total: lengthComputable ? total : 0 })
    }
    stop.onabort = () => call.abort()
    call.open('POST', url)
    for (const [name, value] of Object.entries(headers)) call.setRequestHeader(name, value)
    call.send(form)
    expectWithin(timeout)
  })
}

export const uploadFrom =
  (files: Files): Upload =>
  (url, { fields = [], file, field, fileName = lastPart(file) }, options = {}) => {
    const stop = new AbortController()

    async function run() {
      needConnection()
      const form = new FormData()
      for (const [name, value] of fields) form.append(name, value)
      // its address tells the browser the kind of file, which stores keep
      const content = await fetch(await files.address(file))
      form.append(field, await content.blob(), fileName)
      // An abort while the file was being read came before `post` listens for it, and would go
      // unheard.
      stop.signal.throwIfAborted()
      return post(url, form, stop.signal, options)
    }
    return { finished: run().catch(() => ({ status: 0, text: '' })), abort: () => stop.abort() }
  }
