/** How teachers comment on a film, in the app and in its web view. */
export { default as NewTag } from './NewTag.vue'
export { default as RemarkFrame } from './RemarkFrame.vue'
export { default as TagGroups } from './TagGroups.vue'
export { default as VoicePanel } from './VoicePanel.vue'
export { useCatalogue } from './useCatalogue'
export { useSending } from './useSending'
