export interface EventTable {
  /** From a purchase whose page was left to the camp tab. */
  'lessons-paid': []
  /** The phone has a line again. */
  online: []
  /** Nobody hears the first or raises the second: `useLearner` hands the user over by itself. */
  'init-yueli-user': []
  'yueli-user-success': []
}
/** Answers the removal; a page calls it in `onUnload`. */
export type Listen = <E extends keyof EventTable>(event: E, run: (...args: EventTable[E]) => void) => () => void

/** App-wide, synchronous, in the order of registration. */
export interface Events {
  on: Listen
  once: Listen
  emit<E extends keyof EventTable>(event: E, ...args: EventTable[E]): void
}
