import type { WrittenNote } from './model'

/** What the player chose to hear: one hand, one part, or with anything else all. */
export function isChosen({ hand, custom }: WrittenNote, choice: string): boolean {
  if (choice === 'left' || choice === 'right') return hand === choice
  if (choice === 'melody') return Boolean(custom?.c1)
  if (choice === 'accompany') return Boolean(custom?.c2)
  return true
}
