import { storage, type TrainIndex } from '@/phone'

/** The chosen syllabus position; `false` unless instrument, exam type and level are all chosen. */
export async function getTrainIndexStorage(): Promise<TrainIndex | false> {
  const chosen = storage.get('trainIndex')
  return chosen?.instrumentName && chosen.typeIndex >= 0 && chosen.levelIndex >= 0 ? chosen : false
}

/** The chosen syllabus position, of which perhaps only the instrument is chosen; empty without one. */
export async function getTrainOptionStorage(): Promise<Partial<TrainIndex>> {
  const chosen = storage.get('trainIndex')
  return chosen?.instrumentName ? chosen : {}
}
