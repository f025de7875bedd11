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

/** In the worker: answers the page. Tasks begin in the order of the calls, once they are ready. */
export function answerTasks(tasks: Tasks | Promise<Tasks>) {
  self.onmessage = ({ data: { id, task, args } }: MessageEvent<Question>) =>
    runTask(tasks, task, args).then(
      (value) => self.postMessage({ id, value }),
      ({ code, message }: PhoneError) => self.postMessage({ id, error: { code, message } }),
    )
}

/** In the page: the way to a worker that answers tasks. */
export function askWorker<T extends Tasks>(worker: Worker): Ask<T> {
  const waiting = new Map<number, (answer: Omit<Answer, 'id'>) => void>()
  let last = 0
  let broken: Answer['error']

  worker.onmessage = ({ data }: MessageEvent<Answer>) => {
    waiting.get(data.id)?.(data)
    waiting.delete(data.id)
  }
  // its script didn't load: nobody will answer
  worker.onerror = ({ message }) => {
    broken = { code: 'failed', message: message || 'a worker did not start' }
    for (const settle of waiting.values()) settle({ error: broken })
    waiting.clear()
  }

  return (task, ...args) =>
    new Promise((resolve, reject) => {
      const settle = ({ value, error }: Omit<Answer, 'id'>) =>
        error ? reject(phoneError(error.code, error.message)) : resolve(value as Result<T[typeof task]>)
      if (broken) return settle({ error: broken })
      worker.postMessage({ id: ++last, task, args } satisfies Question)
      waiting.set(last, settle)
    })
}
