import { isWithin } from './paths'

export interface Use {
  path: string
  changes: boolean
}

const clash = (a: Use, b: Use) => (a.changes || b.changes) && (isWithin(a.path, b.path) || isWithin(b.path, a.path))

/** Runs jobs side by side, but one after the other where they touch the same file or folder and one of them changes it. */
export function inOrder() {
  const running = new Set<{ uses: Use[]; over: Promise<unknown> }>()

  return function run<T>(uses: Use[], job: () => Promise<T>): Promise<T> {
    const before = [...running].filter((other) => other.uses.some((a) => uses.some((b) => clash(a, b))))
    const answer = Promise.all(before.map((other) => other.over)).then(job)
    const mine = { uses, over: answer.catch(() => {}) }
    running.add(mine)
    void mine.over.then(() => running.delete(mine))
    return answer
  }
}
