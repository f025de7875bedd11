/** By what is in them: `audio`, `frequency`, `score` or `eventChain`. */
type TakeFiles = Record<string, string>

/** What was recorded in one go, as its run keeps it. */
export interface Take {
  mode: 'EVALUATION' | 'RECORD_AUDIO'
  recordEndTime: string
  /** Paths on the phone that recorded it, of those files that aren't uploaded yet. */
  file?: TakeFiles
  /** Addresses. */
  netFile?: TakeFiles
}

/** The takes that a run keeps as text. */
export function takesOf(text: string | null): Take[] {
  try {
    const takes: unknown = JSON.parse(text!)
    return Array.isArray(takes) ? takes.filter(Boolean) : []
  } catch {
    return []
  }
}
