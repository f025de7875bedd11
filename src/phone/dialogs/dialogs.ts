import { createApp } from 'vue'
import { arriving } from '../arriving'
import { addLayer, removeLayer, screenElement } from '../layers'
import type { Scope } from '../scope'
import { ask, asked, closeAllOf, loading, toast } from './board'
import type { Dialogs } from './contract'

let drawn: Promise<void> | undefined

function draw() {
  drawn ??= arriving(import('./Board.vue')).then(
    ({ default: Board }) => void createApp(Board).mount(screenElement().appendChild(document.createElement('div'))),
    () => {
      drawn = undefined // the next dialog tries again
      askPlainly()
    },
  )
}

/** A question that can't be drawn would wait for ever, unseen. */
function askPlainly() {
  const { shape, settle } = asked.value ?? {}
  if (shape?.kind !== 'modal') return
  if (!shape.showCancel) alert(shape.content)
  settle!(!shape.showCancel || confirm(shape.content) ? 'confirm' : 'cancel')
}

/** `wait`: how long the first page has the line for itself, in milliseconds. */
export function dialogsFor(scope: Scope, wait = 3000): Dialogs {
  scope.ended.addEventListener('abort', () => closeAllOf(scope))
  // not with the first page, but before the network can be gone that a toast has to complain about
  setTimeout(draw, wait)

  return {
    toast(text, { icon = 'none', ms = 1500, mask = false } = {}) {
      draw()
      const mine = (toast.value = { scope, text, icon, mask })
      setTimeout(() => {
        if (toast.value === mine) toast.value = undefined
      }, ms)
    },
    showLoading(text = '', { mask = false } = {}) {
      draw()
      loading.value = { scope, text, mask }
    },
    hideLoading() {
      loading.value = undefined
    },
    modal({ title, content, confirmText = '确定', cancelText = '取消', showCancel = true }) {
      draw()
      return ask(scope, { kind: 'modal', title, content, confirmText, cancelText, showCancel }, 'dismissed')
    },
    actionSheet(rows, title) {
      draw()
      return ask<number | null>(scope, { kind: 'sheet', rows, title }, null)
    },
    takeBack(onBack) {
      const layer = addLayer({ onBack })
      const giveBack = () => removeLayer(layer)
      scope.ended.addEventListener('abort', giveBack)
      return giveBack
    },
  }
}
