/** Answered as `{code, error}`. The codes are the hosted service's own. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}
