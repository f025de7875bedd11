import type { Media, Picture } from '@/data/backend'

/** A text that is being written, with what goes with it. */
export const newPost = () => ({
  text: '',
  image: [] as Picture[],
  video: { url: '' } as Media,
  audio: { url: '' } as Media,
})

export const hasContent = ({ text, image, video, audio }: ReturnType<typeof newPost>) =>
  !!(text || image.length || video.url || audio.url)
