export interface RequestOptions {
  url: string
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  /** GET puts it into the query, each value as text: turn a record into JSON yourself. `undefined` is left out. */
  data?: object
  headers?: Record<string, string>
  /** For the whole answer, in milliseconds: 60000 unless told, 0 for no limit. */
  timeout?: number
  /** How other methods than GET send the data: as JSON unless told. `bytes` are a `Blob`. */
  send?: 'json' | 'form' | 'bytes'
  /** Is still sent when the page goes at this moment. */
  outlives?: boolean
  /** `bytes` gives an `ArrayBuffer`; otherwise `data` is the parsed JSON, or the text when it is none. */
  receive?: 'json' | 'bytes'
}

/** Resolves with every HTTP status. No connection, a time-out and a malformed address reject with `failed`. */
export type Request = (options: RequestOptions) => Promise<{ status: number; data: unknown }>

/** `total` is 0 when unknown. */
export type OnProgress = (bytes: { done: number; total: number }) => void

/** `finished` always resolves, with status 0 after an abort, a time-out or a lost connection. */
export interface Transfer<T> {
  readonly finished: Promise<T>
  abort(): void
}

/**
 * Writes the target on status 200 only, and then all of it: an existing file is a complete one. `answerWithin` limits the
 * wait for the first answer, not the transfer: 60000 ms unless told, 0 for no limit. A transfer may take as long as it
 * likes, but one that stands still for a minute is lost. A web page, or JSON, under another name is no file but the answer
 * of somebody on the way: status 511.
 */
export type Download = (
  url: string,
  target: string,
  options?: { answerWithin?: number; onProgress?: OnProgress },
) => Transfer<{ status: number }>

/**
 * Sends the fields in their order, then the file; its name is the path's last part unless told. `timeout` ends an upload
 * that stands still for so long, however long the whole takes: 60000 ms unless told, 0 for no limit.
 */
export type Upload = (
  url: string,
  form: { fields?: [name: string, value: string][]; file: string; field: string; fileName?: string },
  options?: { timeout?: number; onProgress?: OnProgress; headers?: Record<string, string> },
) => Transfer<{ status: number; text: string }>
