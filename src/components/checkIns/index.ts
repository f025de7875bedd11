/** Check-ins of homework and activities: how they are written, shown, scored and commented on. */
export { delComment, showComment, type CheckIn } from './checkIn'
export { default as CheckInCard } from './CheckInCard.vue'
export { default as CheckInSheet } from './CheckInSheet.vue'
export { default as CommentMenu } from './CommentMenu.vue'
export { default as ReviewDialogs } from './ReviewDialogs.vue'
export { default as TaskHead } from './TaskHead.vue'
export { useCheckIn } from './useCheckIn'
export { useReview } from './useReview'
