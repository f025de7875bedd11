export interface RequestOptions {
  url: string
  method?: 'GET' | 'POST' | 'PUT' | 'DELETE'
  data?: object
  headers?: Record<string, string>
  timeout?: number
  send?: 'json' | 'form'
  receive?: 'json' | 'bytes'
}
export type Request = (options: RequestOptions) => Promise<{ status: number; data: unknown }>
export type OnProgress = (bytes: { done: number; total: number }) => void // total 0 when unknown
export interface Transfer<T> {
  readonly finished: Promise<T>
  abort(): void
}
export type Download = (
  url: string,
  target: string,
  options?: { answerWithin?: number; onProgress?: OnProgress },
) => Transfer<{ status: number }>
export type Upload = (
  url: string,
  form: { fields?: [name: string, value: string][]; file: string; field: string; fileName?: string },
  options?: { timeout?: number; onProgress?: OnProgress },
) => Transfer<{ status: number; text: string }>
