import { TEACHERS_SEE, WEB_HOST } from '@/data/config'

/** What the share dialog shows and sends. */
export const invitationOf = (whom: 'student' | 'teacher', userId: string) =>
  whom === 'student'
    ? {
        shareMemoWX: '邀请你成为我的学生',
        shareMemoUI: '转发到微信，添加他成为你的学生',
        shareLink: `${WEB_HOST}/musicTOLV/teacherRelation?id=${userId}`,
        shareImgUrl: '/static/myStudent/addS.png',
      }
    : {
        shareMemoWX: '邀请你成为我的老师',
        shareMemoUI: '转发到微信，添加他成为你的老师',
        shareLink: `${WEB_HOST}/musicTOLV/studentRelation?id=${userId}`,
        shareImgUrl: '/static/myStudent/noS.png',
        brings: TEACHERS_SEE,
      }
