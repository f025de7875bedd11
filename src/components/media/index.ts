/** What people attach to a text: records with `image`, `video` and `audio`. */
export { default as AddMedia } from './AddMedia.vue'
export { default as Attachments } from './Attachments.vue'
export { default as FilmPlayer } from './FilmPlayer.vue'
export { default as PictureThumbs } from './PictureThumbs.vue'
export { default as VoiceClip } from './VoiceClip.vue'
export { default as VoiceSheet } from './VoiceSheet.vue'
export { hasContent, newPost } from './post'
export { smallPicture } from './thumbnails'
