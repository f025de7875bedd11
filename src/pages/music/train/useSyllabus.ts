import { shallowRef } from 'vue'
import { examCatalogue } from '@/components/library/catalogue'
import { pages, storage } from '@/phone'
import { selectAllTrainByCatalogue } from '@/practice'
import { levelOf, practisedOf, type Level, type PractisedPieces } from './syllabus'

/** The instrument and the level that the user has chosen, with what was practised of it. */
export function useSyllabus() {
  const instrument = shallowRef({ name: '', engName: 'Trombone' })
  const level = shallowRef<Level>()
  const practised = shallowRef<PractisedPieces>(new Map())

  /** Leads to the wizard when no instrument is chosen yet. */
  async function load() {
    const chosen = storage.get('trainIndex')
    if (!chosen?.instrumentName) return pages.open('/pages/music/setTrainList/setTrainList')
    const row = (await examCatalogue()).find(({ engName }) => engName === chosen.instrumentName)
    if (!row) return
    instrument.value = row
    level.value = levelOf(row, chosen) ?? level.value
    await count()
  }

  async function count() {
    if (!level.value) return
    const runs = await selectAllTrainByCatalogue(level.value.place)
    practised.value = new Map(runs.map((run) => [run.id, practisedOf(run)]))
  }

  return { instrument, level, practised, load, count }
}
