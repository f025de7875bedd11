/** The document on whose behalf something was opened. What it opened ends when `ended` fires. */
export interface Scope {
  readonly window: Window
  readonly ended: AbortSignal
}
