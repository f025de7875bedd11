/** Above pages and web views. What a web view opened closes with it. */
export interface Dialogs {
  /**
   * For 1500 ms unless told, in place of the toast before it. With `mask` no tap gets through meanwhile but that on the arrow
   * of the title bar, which is the back key.
   */
  toast(text: string, options?: { icon?: 'none' | 'success' | 'error'; ms?: number; mask?: boolean }): void
  /**
   * Independent of toasts. The sign appears only when the work takes a moment, the mask at once. A page that closes takes them
   * along.
   */
  showLoading(text?: string, options?: { mask?: boolean }): void
  /** Harmless when nothing is loading. */
  hideLoading(): void
  /**
   * Always settles. The back key dismisses it, which is neither button: act on `confirm` or `cancel`, never on "not
   * confirmed". Line breaks in `content` show. The buttons say "确定" and "取消" unless told.
   */
  modal(question: {
    title?: string
    content: string
    confirmText?: string
    cancelText?: string
    showCancel?: boolean
  }): Promise<'confirm' | 'cancel' | 'dismissed'>
  /** The index of the chosen row, or `null` when dismissed. */
  actionSheet(rows: string[], title?: string): Promise<number | null>
  /**
   * For a dialog that a page draws itself: the back key is its own, on a tab page too, and the page doesn't hear it.
   * Answers how to give the key back.
   */
  takeBack(onBack: () => void): () => void
}
