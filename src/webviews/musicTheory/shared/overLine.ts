import { isUnanswered } from '@/data/result'
import { dialogs } from '@/phone'
import { arriving } from '@/phone/arriving'

class NoLine extends Error {}

/** Loads what this app doesn't bring along: there a failure says that the line is missing. */
export const overLine = <T>(load: () => Promise<T>): Promise<T> =>
  arriving(load()).catch((cause: unknown) => {
    throw new NoLine('no line', { cause })
  })

/** Why there are no questions to show. */
export function sayNoQuestions(error: unknown) {
  console.error('no questions:', error)
  const isOffline = error instanceof NoLine || isUnanswered(error)
  dialogs.toast(isOffline ? '没有网络，连上后再试' : '这组题还没有准备好，请稍后再试')
}
