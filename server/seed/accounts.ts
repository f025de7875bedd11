/** Who can sign in on a fresh machine; the list is printed at the start. */
export const ACCOUNTS = [
  { phone: '13800000001', who: '林老师, teacher' },
  { phone: '13800000002', who: '小雨, student' },
]
