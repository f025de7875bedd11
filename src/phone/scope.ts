/** The document on whose behalf something was opened. What it opened ends when `ended` fires. */
export interface Scope {
  readonly window: Window
  readonly ended: AbortSignal
}

/** Of a document that stays as long as the app. */
export const lasting = (window: Window): Scope => ({ window, ended: new AbortController().signal })
