/*
 * Shows the remark page when the address has `type=teacher` and the film page otherwise, with `id`
 * as the answer, or an empty one when it is absent.
 */
import '@/ui/look/index.css'
import { createApp } from 'vue'
import { pages } from '@/phone'
import FilmPage from './FilmPage.vue'
import RemarkPage from './RemarkPage.vue'

const query = new URLSearchParams(location.search)
const isTeacher = query.get('type') === 'teacher'

document.title = isTeacher ? '视频点评' : '作品赏析'
pages.setTitle(document.title)
createApp(isTeacher ? RemarkPage : FilmPage, { answerId: query.get('id') ?? '' }).mount('#app')
