import type { Range } from '@/data/rows'
import { answer } from '../request'

const PAGE = 10

/** A list of which one page was read. */
export interface PageDetail {
  /** Pages in all. */
  total: number
  current: number
  /** Rows in all. */
  count: number
}

/** One page of a list, the first being 1. */
export async function pageOf<T>(current: number, read: (range: Range) => Promise<{ results: T[]; count: number }>) {
  const found = await answer(async () => {
    const { results, count } = await read({ limit: PAGE, skip: PAGE * (current - 1) })
    return results && { results, count }
  })
  if (found.code !== '0000') return found.code === '0001' ? { ...found, info: '没有找到课表' } : found
  const { results, count } = found.data
  const pageDetail: PageDetail = { total: Math.ceil(count / PAGE), current, count }
  return { ...found, data: results, pageDetail }
}
