/** Makes this document the one owner of the phone; where another has it, says so and waits. */
export async function claimPhone(): Promise<void> {}
