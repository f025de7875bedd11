import type { Media, Picture } from '@/data/backend'
import { newDraft } from '@/data/values'

/** Homework that is being written. It keeps its `draft` until it was saved, however many tries that takes. */
export const newPost = () => ({
  text: '',
  image: [] as Picture[],
  video: { url: '' } as Media,
  audio: { url: '' } as Media,
  startDate: '',
  endDate: '',
  times: 0,
  draft: newDraft(),
})
export type Post = ReturnType<typeof newPost>
