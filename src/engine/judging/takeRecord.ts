import { storage, type TakeDetail } from '@/phone'

export interface TakeStart {
  musicId: string
  startIndex: number
  bpm: number
  /** In ms. */
  startTime: number
}
export interface TakeEnd {
  endStepIndex: number
  audioPath: string
  /** In ms. */
  endTime: number
}

/** Keeps the newest take of each score. */
export function storeTake(start: TakeStart, { endStepIndex, audioPath, endTime }: TakeEnd) {
  const { musicId, startIndex, bpm, startTime } = start
  const detail: TakeDetail = {
    musicId,
    startTime,
    endStepIndex,
    startStepIndex: startIndex,
    trainBpm: bpm,
    audioFilename: audioPath,
    trainDuration: (endTime - startTime) / 1000,
    msPlayQueue: [],
  }
  const stored = storage.get('TRAIN_RECORD_LIST')
  const takes = Array.isArray(stored) ? stored : []
  const take = { musicId, detail }
  const known = takes.findIndex((other) => other.musicId === musicId)
  storage.set('TRAIN_RECORD_LIST', known < 0 ? [...takes, take] : takes.with(known, take))
  return take
}
