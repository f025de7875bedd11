import { arriving } from '@/phone/arriving'

export const PATIENCE = 8000 // ms

/** An answer that only the splash page waits for. A line that swallows it must not keep people from practising. */
export const soon = <T>(answer: Promise<T>): Promise<T> => arriving(answer, PATIENCE)
