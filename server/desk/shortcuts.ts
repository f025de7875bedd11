/** Pages that no button of the app opens: what they are, their address, and as whom to look at them. */
export const PAGES: [title: string, route: string, people: string[]][] = [
  ['加入或切换训练营', 'musicClassRoom/addOtherCamp/addOtherCamp', ['小雨']],
  ['排课（新建）', 'musicClassRoom/editTimeTable/editTimeTable?type=add&courseId=course0005', ['周团长']],
  ['某日课表与上课情况', 'musicClassRoom/recordSchedule/recordSchedule', ['小陈']],
  ['上课记录（琴房）', 'musicClassRoom/musicSign/musicSign?roomId=member0003', ['林老师']],
  [
    '写上课记录',
    'musicClassRoom/musicSignMessage/musicSignMessage?courseId=course0001&studentId=student001',
    ['林老师'],
  ],
  ['课程列表（旧）', 'musicClassRoom/musicCourse/musicCourse?campId=cb46765657', ['周团长']],
  [
    '二十一天唱谱打卡',
    'mirkActivity/mirkActivity?taskId=task21days&courseName=二十一天唱谱训练营&qrconfig=activity21',
    ['小雨', '林老师'],
  ],
  [
    '唱谱排行榜',
    'mirkActivity/mirkActivity?taskId=taskrank01&courseName=唱谱排行榜&qrconfig=activityRank',
    ['小雨', '林老师'],
  ],
]

/** The app as a phone on the desktop, signed in. */
export const phoneOf = (phone: string, page = '') => `/frame.html?user=${phone}${page && `#/pages/${encodeURI(page)}`}`
