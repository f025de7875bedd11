/** How far a start came and what went wrong, kept for the diagnostic upload. */
export type StartTrace = Record<string, unknown>
