import { newPost } from '@/components/media'

/** Homework that is being written. */
export const newHomework = () => ({ ...newPost(), startDate: '', endDate: '', times: 0 })
export type Homework = ReturnType<typeof newHomework>
