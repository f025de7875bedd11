import type { FindBanner, FindGroup, FindItem } from '../../src/data/backend'
import { BASIC_TRAIN } from '../../src/data/basicTrain'
import type { Store } from '../backend/store'
import type { Media } from './media'

const VIDEO_CLASS = 'videoclass'
const ACTIVITY = '/pages/mirkActivity/mirkActivity?taskId=task21days&courseName=二十一天唱谱训练营&qrconfig=activity21'
const EXAMS = [
  ['exam000001', 'Violin', '小提琴考级'],
  ['exam000002', 'Flute', '长笛考级'],
  ['exam000003', 'Trumpet', '小号考级'],
] as const

/** What the discover tab shows: banners, its four sections, and classes of films and scores. */
export function seedDiscover(store: Store, media: Media) {
  const banner = (name: string, alt: string, action: Omit<FindBanner, 'img' | 'ipadImg'>): FindBanner => {
    const picture = `/static/find/banner_${name}.png`
    return { img: picture, ipadImg: picture, alt, ...action }
  }
  const bannerList = [
    banner('ai2', 'AI陪练', { localUrl: '/pages/music/train/train' }),
    banner('yueli2', '乐理练习', { localUrl: '/pages/musicTrain/musicTrain' }),
    banner('shisheng2', '师生陪练', { localUrl: '/pages/musicClassRoom/musicCamp/musicCamp' }),
    banner('concert', '夏季音乐会', { type: 'summer-concert' }),
    banner('21days', '21天唱谱营', { localUrl: ACTIVITY }),
    ...Object.entries(BASIC_TRAIN).map(([level, { title }]) =>
      banner(`basic_${level}`, title, { localUrl: `/pages/mirkActivity/trainDetail/trainDetail?type=${level}` }),
    ),
    banner('tolvApp', 'Vexa陪练', { openUrl: media.download, scene: 'tolv-banner' }),
  ]
  store.create('version', { key: 'TOLV_BANNER_LIST', value: { bannerList } }, { objectId: 'bannerlist' })

  const film = (instrument: string, title1: string, title2: string): FindItem => ({
    type: 'video',
    url: media.video,
    text: title1,
    videoMemo: ['先听全曲', '再跟着哼唱', '最后拿起乐器'],
    image: `/static/musician/${instrument}.png`,
    title1,
    title2,
    teacherName: '林老师',
    source: 'Vexa陪练',
  })
  const series: FindItem = {
    type: 'class',
    id: VIDEO_CLASS,
    hasMore: true,
    image: '/static/musician/Violin.png',
    title1: '从第一个音开始',
    title2: '姿势、呼吸与节奏',
    teacherName: '林老师',
    source: 'Vexa陪练',
  }
  const group = (title: string, data: FindItem[], showUpload = false): FindGroup => ({ title, data, showUpload })
  const value = {
    laoshi_plus_info: {
      title: '名师课',
      data: [
        group('弦乐', [series, film('Cello', '大提琴的长音', '每天五分钟')], true),
        group('管乐', [film('Flute', '长笛的第一口气', '气息练习'), film('Trumpet', '小号的起音', '吐音练习')]),
      ],
    },
    activity_info: {
      title: '活动',
      data: [
        { type: 'mirk_activity', url: 'summer-concert', alt: '夏季音乐会', image: '/static/find/banner_concert.png' },
        { localUrl: ACTIVITY, alt: '21天唱谱营', image: '/static/find/banner_21days.png' },
        {
          type: 'not_allow',
          toastMsg: '打开老师发来的链接，或扫码答题',
          alt: '每日一题',
          image: '/static/find/banner_yueliTeacher2.png',
        },
      ],
    },
    video_info: {
      title: '视频',
      data: [group('听一听', [film('Piano', '欢乐颂', '钢琴'), film('Violin', '茉莉花', '小提琴'), series])],
    },
    kaoji_info: {
      title: '考级',
      data: EXAMS.map(([id, instrument, title1]) => {
        return { type: 'class', id, image: `/static/musician/${instrument}bg.png`, title1 }
      }),
    },
  }
  store.create('version', { key: 'TOLV_FIND_DATA', value }, { objectId: 'finddata01' })

  const data = [
    {
      title: '准备',
      section: [
        { type: 'video', title: '认识乐器', url: media.video, videoMemo: ['各部分的名称', '怎样拿稳'] },
        { type: 'image', title: '乐谱图片', url: [media.page('Violin-album-1'), media.page('Violin-album-2')] },
      ],
    },
    { title: '第一首曲子', section: [{ type: 'video', title: '欢乐颂（会员）', url: media.protectedVideo }] },
  ]
  store.create(
    'findPageData',
    { title: series.title1!, author: '林老师', memo: '写给第一次拿起乐器的你。', coverImg: series.image, data },
    { objectId: VIDEO_CLASS },
  )
  for (const [objectId, instrument, title] of EXAMS)
    store.create(
      'findPageData',
      {
        title,
        author: '林老师',
        memo: '先看谱，再听，最后完整地演奏一遍。',
        coverImg: `/static/musician/${instrument}.png`,
        data: [
          {
            title: '考前练习',
            section: [
              { type: 'image', title: '看谱', url: [1, 2].map((page) => media.page(`${instrument}-album-${page}`)) },
              { type: 'video', title: '听一听', url: media.video, videoMemo: ['听速度', '听强弱'] },
            ],
          },
        ],
      },
      { objectId },
    )
}
