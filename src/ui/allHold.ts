import { dialogs } from '@/phone'

type Rule = readonly [holds: boolean, text: string, field?: { focus(): void } | null]

/** The first rule that doesn't hold is said, and its field gets the cursor. */
export function allHold(...rules: Rule[]) {
  const broken = rules.find(([holds]) => !holds)
  if (!broken) return true
  const [, text, field] = broken
  dialogs.toast(text)
  field?.focus()
  return false
}
