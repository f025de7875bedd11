/** What the caller can mend. Answered as `{code, error}`; the codes are the hosted service's own. */
export class Refusal extends Error {
  constructor(
    readonly code: number,
    message: string,
  ) {
    super(message)
  }
}
