import { ref, shallowRef } from 'vue'
import type { Row } from '@/data/rows'
import type { ReviewRow } from '../../shared/records'
import { userId } from '../../shared/store'
import { getUserRecord } from './records'

/** The handed-in papers of the pupil, page by page. */
export function useRecords(rowOf: (row: Row<'yueliRecord'>) => ReviewRow, isEmptiedAtOnce: boolean) {
  const rows = shallowRef<ReviewRow[]>([])
  const isLoading = ref(false)
  const isRefreshing = ref(false)
  const isFinished = ref(false)
  const hasFailed = ref(false)
  let page = 0
  let turn = 0

  async function load() {
    const mine = ++turn
    const id = userId.get()
    const { code, data } = id ? await getUserRecord(id, page) : { code: '000', data: [] }
    // pulled down in the meantime
    if (mine !== turn) return
    if (code === '000') {
      rows.value = [...(page ? rows.value : []), ...data.map(rowOf)]
      isFinished.value = !data.length
      page++
    } else hasFailed.value = true
    isLoading.value = isRefreshing.value = false
  }
  function refresh() {
    if (isEmptiedAtOnce) rows.value = []
    isFinished.value = hasFailed.value = false
    isLoading.value = true
    page = 0
    void load()
  }
  return { rows, isLoading, isRefreshing, isFinished, hasFailed, load, refresh }
}
