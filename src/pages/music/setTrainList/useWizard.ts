/*
 * Keeps the state of a three-step choice of instrument, exam and level, and stores the result for
 * the training page. `start` has to run first, as it loads the catalogue that the indexes point
 * into and restores an earlier choice. The computed values follow from those indexes, so changing
 * one updates what the later steps offer. A level is only taken once its download has been dealt
 * with, and its version is recorded on leaving.
 */
import { computed, ref, shallowRef } from 'vue'
import { examCatalogue, examTypesOf } from '@/components/library/catalogue'
import { dialogs, pages, storage, type CatalogueRow, type Query } from '@/phone'
import { levelName } from './levelFiles'
import { useLevelDownload } from './useLevelDownload'

const warn = (text: string) => dialogs.toast(text, { ms: 1500 })

/** Instrument, exam and level, one step each. Positions in the catalogue; -1 while nothing is chosen. */
export function useWizard() {
  const catalogue = shallowRef<CatalogueRow[]>([])
  const pageNum = ref<1 | 2 | 3>(1)
  const instrumentIndex = ref(-1)
  // The first exam is preselected, so step 2 can be passed without a tap.
  const typeIndex = ref(0)
  const levelIndex = ref(-1)
  // `prepare` and `record` stay inside; the rest is handed on to the page.
  const { prepare, record, ...download } = useLevelDownload()

  const instrument = computed(() => catalogue.value[instrumentIndex.value])
  const types = computed(() => examTypesOf(instrument.value))
  const type = computed(() => types.value[typeIndex.value])
  const levels = computed(() => type.value?.content[0]?.level ?? [])
  let toTabMenu: string | undefined

  async function start({ isSetInstrument, tabMenu }: Query) {
    catalogue.value = await examCatalogue()
    if (isSetInstrument === 'true') return
    toTabMenu = tabMenu
    const chosen = storage.get('trainIndex')
    // An instrument that the catalogue no longer has gives -1, and the wizard stays on step 1.
    instrumentIndex.value = catalogue.value.findIndex(({ engName }) => engName === chosen?.instrumentName)
    if (!chosen || !instrument.value) return
    pageNum.value = 2
    if (!(chosen.levelIndex >= 0)) return
    typeIndex.value = chosen.typeIndex
    levelIndex.value = chosen.levelIndex
    pageNum.value = 3
  }

  function chooseInstrument(index: number) {
    if (catalogue.value[index]?.disableFlag === '0') dialogs.toast('目前尚未开启，敬请期待', { ms: 1000 })
    else instrumentIndex.value = index
  }

  function chooseType(index: number) {
    typeIndex.value = index
    // A level index only has meaning within one exam, so it can't outlive a change of exam.
    levelIndex.value = -1
  }

  async function chooseLevel(index: number) {
    const level = levels.value[index]!
    if (level.noshowFlag) return dialogs.toast('敬请期待')
    const name = levelName(instrument.value!.engName, type.value!.typeNameEng, index)
    // False also comes back when another level was tapped meanwhile, so a slow check can't
    // override the later tap.
    if (await prepare(name, level)) levelIndex.value = index
  }

  /** Back to the step before, without what was chosen here. */
  function lastPage() {
    if (pageNum.value === 3) levelIndex.value = -1
    else typeIndex.value = -1
    pageNum.value = pageNum.value === 3 ? 2 : 1
  }

  function nextPage() {
    if (pageNum.value === 1) return selectInstrument()
    if (!type.value) return warn('请选择类别')
    if (pageNum.value === 2) return void (pageNum.value = 3)
    // Looks up the level itself, so a stored index beyond the end of the list warns just like -1.
    if (!levels.value[levelIndex.value]) return warn('请选择级别')
    record()
    return leave(typeIndex.value, type.value.typeNameEng, levelIndex.value)
  }

  function selectInstrument() {
    if (!instrument.value) return warn('请选择乐器')
    if (toTabMenu) storage.set('TAB_TRAIN_ACTIVE_TAB_MENU', toTabMenu)
    // Overwrites any exam and level stored before, which were chosen for the earlier instrument.
    return leave(-1, '', -1)
  }

  function leave(typeIndex: number, typeName: string, levelIndex: number) {
    const { engName: instrumentName, name: instrumentNameCn } = instrument.value!
    storage.set('trainIndex', { typeIndex, typeName, instrumentName, instrumentNameCn, levelIndex })
    return pages.relaunch('/pages/music/train/train')
  }

  const choices = { catalogue, instrument, types, type, levels, pageNum, instrumentIndex, typeIndex, levelIndex }
  return { ...choices, ...download, start, chooseInstrument, chooseType, chooseLevel, lastPage, nextPage }
}
