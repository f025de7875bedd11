export interface EventTable {
  success: []
  'init-yueli-user': []
  'yueli-user-success': []
}
export type Listen = <E extends keyof EventTable>(event: E, run: (...args: EventTable[E]) => void) => () => void
export interface Events {
  on: Listen
  once: Listen
  emit<E extends keyof EventTable>(event: E, ...args: EventTable[E]): void
}
