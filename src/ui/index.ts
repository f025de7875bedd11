/** Building blocks that know nothing of the app. */
export { default as Card } from './Card.vue'
export { default as EmptyState } from './EmptyState.vue'
export { default as ErrorState } from './ErrorState.vue'
export { default as FormRow } from './FormRow.vue'
export { default as ListRow } from './ListRow.vue'
export { default as LoadArea } from './LoadArea.vue'
export { default as PageFrame } from './PageFrame.vue'
export { default as SkyHeader } from './SkyHeader.vue'
