import { ownStore } from '@/phone'

const KEY = 'PLAY_ENGINE_BPM'
const DEFAULT = 60

/** The tempo last chosen for each score. */
export const rememberedBpm = (scoreId: string) => Number(tempi()[scoreId]) || DEFAULT

export function rememberBpm(scoreId: string, bpm: number) {
  ownStore('score').set(KEY, JSON.stringify({ ...tempi(), [scoreId]: bpm }))
}

function tempi(): Record<string, unknown> {
  const fresh = { type: 'object' }
  try {
    const stored = JSON.parse(ownStore('score').get(KEY) ?? 'null')
    return stored?.type === 'object' ? stored : fresh
  } catch {
    return fresh
  }
}
