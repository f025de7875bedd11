/** Who the messenger page offers as "you". A profile belongs to a person when their `unionId` is the same. */
export const PEOPLE = [
  {
    openId: 'open-lin-001',
    unionId: 'union-lin-001',
    nickName: '林老师',
    gender: 2,
    avatarUrl: '/static/svg/people/lin.svg',
  },
  {
    openId: 'open-yu-0002',
    unionId: 'union-yu-0002',
    nickName: '小雨',
    gender: 2,
    avatarUrl: '/static/svg/people/yu.svg',
  },
  {
    openId: 'open-an-0008',
    unionId: 'union-an-0008',
    nickName: '小安',
    gender: 1,
    avatarUrl: '/static/musician/Trumpet.png',
  },
  {
    openId: 'open-new-009',
    unionId: 'union-new-009',
    nickName: '新朋友',
    gender: 0,
    avatarUrl: '/static/musician/defaultAvatar.png',
  },
  {
    openId: 'open-bare-01',
    nickName: '没有通用编号的朋友',
    gender: 0,
    avatarUrl: '/static/musician/defaultAvatar.png',
  },
].map((person) => ({ ...person, city: '上海', province: '上海', country: '中国' }))

/** Whom the messenger knows. */
export const personOf = (openId = '') => PEOPLE.find((person) => person.openId === openId)
