import { shallowRef } from 'vue'
import { addLayer, removeLayer, type Layer } from '../layers'
import type { Scope } from '../scope'

interface Message {
  scope: Scope
  text: string
  mask: boolean
}
export interface Modal {
  kind: 'modal'
  title?: string
  content: string
  confirmText: string
  cancelText: string
  showCancel: boolean
}
export interface Sheet {
  kind: 'sheet'
  title?: string
  rows: string[]
}
export interface Question<A = unknown> {
  scope: Scope
  shape: Modal | Sheet
  /** Without an answer the question counts as dismissed. */
  settle(answer?: A): void
}

/** What stands on the screen now. */
export const toast = shallowRef<Message & { icon: 'none' | 'success' | 'error' }>()
export const loading = shallowRef<Message>()
export const asked = shallowRef<Question & { layer: Layer }>()

// a double tap must not answer the next question unread
const PAUSE = 300
const waiting = new Set<Question>()
let pausing = false

/** One question at a time; the others wait for their turn. */
export function ask<A>(scope: Scope, shape: Modal | Sheet, dismissed: A): Promise<A> {
  return new Promise((resolve) => {
    const question: Question = {
      scope,
      shape,
      settle(answer = dismissed) {
        resolve(answer as A)
        waiting.delete(question)
        if (asked.value?.settle === question.settle) close(asked.value.layer)
      },
    }
    waiting.add(question)
    if (!asked.value && !pausing) showNext()
  })
}

function showNext() {
  pausing = false
  const [next] = waiting
  if (next) asked.value = { ...next, layer: addLayer({ dialog: true, onBack: () => next.settle() }) }
}

function close(layer: Layer) {
  asked.value = undefined
  removeLayer(layer)
  pausing = true
  setTimeout(showNext, PAUSE)
}

/** Closes what a document opened, once that document is gone. */
export function closeAllOf(scope: Scope) {
  if (toast.value?.scope === scope) toast.value = undefined
  if (loading.value?.scope === scope) loading.value = undefined
  for (const question of [...waiting]) if (question.scope === scope) question.settle()
}
