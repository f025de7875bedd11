import type { Media, Picture } from '@/data/backend'

/** Homework that is being written. */
export const newPost = () => ({
  text: '',
  image: [] as Picture[],
  video: { url: '' } as Media,
  audio: { url: '' } as Media,
  startDate: '',
  endDate: '',
  times: 0,
})
export type Post = ReturnType<typeof newPost>
