import { pointer } from '../../src/data/backend'
import { MINUTE } from '../../src/data/durations'
import { endTime } from '../../src/data/lessons'
import type { Store } from '../backend/store'
import { html } from '../ground/html'
import { ACCOUNTS } from '../seed/accounts'
import { lessonOf } from '../seed/lessons'
import { PAGES, phoneOf } from './shortcuts'
import { nameOf, targetOf } from './tables'

const CAMP_TAB = 'musicClassRoom/musicCamp/musicCamp'

const phones = ACCOUNTS.filter(({ withoutLogin }) => !withoutLogin)
const phoneFor = (profile: string) => phones.find((account) => account.profile?.id === profile)?.phone

/** Selections of students who can sign in, with a course whose teacher can; the newest first. */
function choices(store: Store) {
  const people = phones.flatMap(({ profile }) => (profile ? [pointer('appUserInfo', profile.id)] : []))
  const where = { student: { $in: people } }
  const rows = store.find('selectedCourse', { where, order: '-createdAt' })
  return rows.flatMap((row) => {
    const [course, student] = [targetOf(store, row.course), targetOf(store, row.student)]
    const [teacher] = (course?.teacherIdList ?? []) as string[]
    const isOffered = row.status !== 'delete' && course && student && teacher
    if (!isOffered || !phoneFor(student.objectId) || !phoneFor(teacher)) return []
    return [{ id: row.objectId, course, student, teacher, left: row.lessonBalanceTime }]
  })
}

/** A lesson that can be entered at once; with `ending` it lasts another 4 minutes, then the rating is offered. */
export function makeLesson(store: Store, selection: string, ending: boolean, now = new Date()): string | undefined {
  const choice = choices(store).find(({ id }) => id === selection)
  if (!choice) return undefined
  const minute = Math.floor(now.getTime() / MINUTE) * MINUTE
  // one that began yesterday is on nobody's timetable
  const sinceMidnight = now.getHours() * 60 + now.getMinutes()
  const begun = ending ? Math.min(26, sinceMidnight) : 0
  const lesson = lessonOf(store, {
    start: new Date(minute - begun * MINUTE),
    length: ending ? begun + 4 : 60,
    teacher: choice.teacher,
    course: choice.course.objectId,
    students: [choice.student.objectId],
  })
  return store.create('appointmentLesson', lesson).objectId
}

export const homeContent = (store: Store, made = '') => html`
  <h1>工作台</h1>
  <section class="card">
    <h2>马上开一节课</h2>
    <form method="post" action="/desk" class="line">
      <label>
        <span class="quiet">学生与课程</span>
        <select name="selection">
          ${choices(store).map(
            ({ id, course, student, teacher, left }) =>
              html`<option value="${id}">
                ${nameOf(store, student)} ·
                ${course.courseName}（${nameOf(store, { ...store.get('appUserInfo', teacher) })}，剩 ${left} 次）
              </option>`,
          )}
        </select>
      </label>
      <button>现在开始，60 分钟</button>
      <button name="ending" value="1" class="second">4 分钟后结束</button>
    </form>
    ${madeLesson(store, made)}
  </section>

  <section class="card">
    <h2>用谁的手机看</h2>
    <div class="people">
      ${phones.map(({ phone, who, profile }) => {
        const name = profile?.nickName ?? '没有资料的账号'
        const picture = profile?.avatar ?? '/static/svg/avatar.svg'
        return html`<a href="${phoneOf(phone)}" target="_blank" title="${who}">
          <img src="${picture}" alt="" /><b>${name}</b><span class="quiet">${phone}</span>
        </a>`
      })}
    </div>
  </section>

  <section class="card">
    <h2>只有地址能打开的页面</h2>
    <table class="pages">
      ${PAGES.map(
        ([title, page, people]) =>
          html`<tr>
            <th>${title}</th>
            <td>
              ${people.map((name) => {
                const { phone } = phones.find(({ profile }) => profile?.nickName === name)!
                return html`<a class="chip" href="${phoneOf(phone, page)}" target="_blank">${name}</a>`
              })}
            </td>
            <td class="quiet address">${page}</td>
          </tr>`,
      )}
    </table>
  </section>
`

function madeLesson(store: Store, id: string) {
  const lesson = id && store.get('appointmentLesson', id)
  if (!lesson) return ''
  const { lessonStartTime: start } = lesson
  const people = [...lesson.teacherInfoList, ...lesson.studentInfoList]
  return html`<p class="done">
    ${start} – ${endTime(start, lesson.length)}，在“课表”里点“云授课”进入教室：
    ${people.map(
      ({ objectId, nickName }) =>
        html`<a class="chip" href="${phoneOf(phoneFor(objectId) ?? '', CAMP_TAB)}" target="_blank">${nickName}</a>`,
    )}
    <a href="/desk/appointmentLesson/${id}">修改</a>
  </p>`
}
