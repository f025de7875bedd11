import { ref, shallowRef } from 'vue'
import type { Row } from '@/data/rows'
import type { ReviewRow } from '../../shared/records'
import { userId } from '../../shared/store'
import { getUserRecord, ownRecords, waitingRecords } from './handedInPapers'

/** Each paper once, the newest first; a later copy knows more. */
function inOrder(rows: ReviewRow[]): ReviewRow[] {
  const papers = new Map(rows.map((row) => [row.draft ?? row.objectId, row]))
  return [...papers.values()].sort((a, b) => b.createdAt.localeCompare(a.createdAt))
}

/** The handed-in papers of the pupil, page by page, with those that are still on their way, or on this device alone. */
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
    const isThere = code === '000'
    const before = page || !isThere ? rows.value : []
    const here = [...(page ? [] : ownRecords(id)), ...waitingRecords(id)]
    rows.value = inOrder([...here.map(rowOf), ...before, ...data.map(rowOf)])
    if (isThere) {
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
