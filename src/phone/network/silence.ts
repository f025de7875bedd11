/** Gives a transfer up when nothing has come for so long. */
export function silence(giveUp: () => void) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const end = () => clearTimeout(timer)
  return {
    /** Something has come, or has been asked for: the next has to come within so many ms. 0 waits for ever. */
    expectWithin(ms: number) {
      end()
      if (ms) timer = setTimeout(giveUp, ms)
    },
    end,
  }
}
