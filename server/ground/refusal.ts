/** What somebody has written is longer than the place for it. */
export const TOO_LONG = 413

/**
 * What the caller can mend. Answered as `{code, error}`. The codes are the hosted service's own, but for three: 409,
 * somebody else has it by now, 410, they have something else then, and the one above.
 */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}
