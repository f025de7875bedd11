import { arriving, PATIENCE } from './arriving'
import { phoneError, type PhoneError } from './error'

/** What a worker can do for the page. */
type Tasks = object
type Arguments<F> = F extends (...args: infer A) => unknown ? A : never
type Result<F> = F extends (...args: never[]) => infer R ? Awaited<R> : never
/** Has one task carried out. */
export type Ask<T extends Tasks> = <N extends keyof T & string>(
  task: N,
  ...args: Arguments<T[N]>
) => Promise<Result<T[N]>>

interface Question {
  id: number
  task: string
  args: unknown[]
}
interface Answer {
  id: number
  value?: unknown
  error?: Pick<PhoneError, 'code' | 'message'>
}

/** Runs a task; whatever goes wrong in it becomes a `PhoneError`. */
export async function runTask(tasks: Tasks | Promise<Tasks>, task: string, args: unknown[]): Promise<unknown> {
  try {
    return await ((await tasks) as Record<string, (...args: unknown[]) => unknown>)[task]!(...args)
  } catch (error) {
    const { code, message } = error as PhoneError
    throw phoneError(typeof code === 'string' ? code : 'failed', message ?? String(error))
  }
}

/** What a worker says first. */
const HERE = 0

/** In the worker: answers the page. Tasks begin in the order of the calls, once they are ready. */
export function answerTasks(tasks: Tasks | Promise<Tasks>) {
  const tell = () => self.postMessage({ id: HERE } satisfies Answer)
  Promise.resolve(tasks).then(tell, tell)
  self.onmessage = ({ data: { id, task, args } }: MessageEvent<Question>) =>
    runTask(tasks, task, args).then(
      (value) => self.postMessage({ id, value }),
      ({ code, message }: PhoneError) => self.postMessage({ id, error: { code, message } }),
    )
}

/**
 * In the page: the way to a worker that answers tasks. `onMissing` hears when its script didn't load, or not `within` so
 * many ms: then nobody will answer.
 */
export function askWorker<T extends Tasks>(worker: Worker, { within = PATIENCE, onMissing = () => {} } = {}): Ask<T> {
  const waiting = new Map<number, (answer: Omit<Answer, 'id'>) => void>()
  let last = HERE
  let broken: Answer['error']

  function miss({ message }: { message: string }) {
    worker.terminate()
    broken = { code: 'late', message: message || 'a worker did not start' }
    for (const settle of waiting.values()) settle({ error: broken })
    waiting.clear()
    onMissing()
  }
  const here = new Promise<void>((resolve) => {
    worker.onmessage = ({ data }: MessageEvent<Answer>) => {
      if (data.id === HERE) resolve()
      waiting.get(data.id)?.(data)
      waiting.delete(data.id)
    }
  })
  worker.onerror = miss
  arriving(here, within).catch((error) => broken ?? miss(error))

  return (task, ...args) =>
    new Promise((resolve, reject) => {
      const settle = ({ value, error }: Omit<Answer, 'id'>) =>
        error ? reject(phoneError(error.code, error.message)) : resolve(value as Result<T[typeof task]>)
      if (broken) return settle({ error: broken })
      worker.postMessage({ id: ++last, task, args } satisfies Question)
      waiting.set(last, settle)
    })
}
