/** What a start read and how far it came, kept for the diagnostic upload. */
export type StartTrace = Record<string, unknown>
