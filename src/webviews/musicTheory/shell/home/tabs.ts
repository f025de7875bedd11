import { loaded } from '../../shared/loaded'

/** What the home screens of pupils and teachers show beside the topics. */
export const LessonsTab = loaded(() => import('../lessons/LessonsPage.vue'))
export const ExamPointsTab = loaded(() => import('../examPoints/ExamPointsTab.vue'))
export const ExamsTab = loaded(() => import('./ExamsTab.vue'))
export const RecordsTab = loaded(() => import('./RecordsTab.vue'))
