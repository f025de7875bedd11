import { WEB_HOST } from '@/data/config'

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
        brings:
          '接受后，老师能看到你的练习成绩，也能听你的录音。老师的其他学生，只看得到你的昵称、头像，以及练习的日期和时长。',
      }
