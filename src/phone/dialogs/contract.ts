export interface Dialogs {
  toast(text: string, options?: { icon?: 'none' | 'success' | 'error'; ms?: number; mask?: boolean }): void
  showLoading(text?: string, options?: { mask?: boolean }): void
  hideLoading(): void
  modal(o: {
    title?: string
    content: string
    confirmText?: string
    cancelText?: string
    showCancel?: boolean
  }): Promise<'confirm' | 'cancel' | 'dismissed'>
  actionSheet(rows: string[], title?: string): Promise<number | null> // from 0; null: dismissed
}
