import { defineStore } from 'pinia'
import { markRaw } from 'vue'
import { WEBVIEW_DEBUG } from '@/data/config'
import { storage, type CatalogueRow, type RoomUser, type UserInfo } from '@/phone'
import { useCalenderStore } from './moduleCalender'
import { useTaskStore } from './task'
import { useUserStore } from './user'

export interface DownLoadInfo {
  isErrorFlag: boolean
  netWorkSpeed: number | string
  percentage: number
  totalSize: number | string
  downloadedSize: number | string
}
type Member = Record<'objectId' | 'boardRoomUUID' | 'code' | 'status' | 'musicianTag' | 'name', string>

const nobody: UserInfo = {
  objectId: '',
  deviceID: '',
  unionId: '',
  mobilePhoneNumber: '',
  role: '',
  nickName: '默认用户',
  avatarUrl: '/static/musician/defaultAvatar.png',
}
const noRoomUser: RoomUser = { objectId: '', unionId: '', nickName: '', avatarUrl: '', phone: '' }

function memberOf(row: { [C in keyof Member]?: string }): Member {
  const { objectId, boardRoomUUID, code, status, musicianTag, name } = row
  return {
    objectId: objectId || '',
    boardRoomUUID: boardRoomUUID || '',
    code: code || '',
    status: status || '',
    musicianTag: musicianTag || '',
    name: name || '',
  }
}

/** What is true for the whole app: the signed-in user, the instrument catalogue, the running download, a few flags. */
export const useAppStore = defineStore('app', {
  state: () => ({
    globalDate: { refreshSetTrainList: false, refreshTrainListDate: false } as {
      refreshSetTrainList?: boolean
      refreshTrainListDate?: boolean
    },
    musicALLJSON: [] as CatalogueRow[],
    userInfo: { ...nobody, personInfo: {} } as UserInfo,
    /** The user's account of the theory app; sometimes a bare pointer, so only the id is sure. */
    yueliUserInfo: { ...noRoomUser } as Partial<RoomUser> & { objectId: string },
    musicRoomUser: { ...noRoomUser },
    downLoadInfo: {
      isErrorFlag: false,
      netWorkSpeed: 0,
      percentage: 0,
      totalSize: 0,
      downloadedSize: 0,
    } as DownLoadInfo,
    deviceID: '',
    isFollowWXService: false,
    language: '' as '' | 'chinese' | 'english',
    campMemberInfo: memberOf({}),
    showPersonDialog: false,
    firstShowTrainEialog: true,
  }),
  actions: {
    setFirstShowTrainEialog(first: boolean) {
      this.firstShowTrainEialog = first
    },
    setIsFollowWXService(follows: boolean) {
      this.isFollowWXService = follows
    },
    setMusicALLJSON(catalogue: CatalogueRow[]) {
      // thousands of records that never change: watching each would cost more than reading them
      this.musicALLJSON = markRaw(catalogue)
      // 180 KB
      if (storage.text('MUSIC_ALL_JSON_DETAIL') !== JSON.stringify(catalogue))
        storage.set('MUSIC_ALL_JSON_DETAIL', catalogue)
    },
    setDeviceID(id: string) {
      this.deviceID = id
    },
    setGlobalDate(flags: { refreshSetTrainList?: boolean; refreshTrainListDate?: boolean }) {
      this.globalDate = flags
    },
    setUserInfo(user: UserInfo) {
      this.userInfo = user
      storage.set('TOLV_USER_INFO', user)
    },
    setYueliUserInfo(user: Partial<RoomUser> & { objectId: string }) {
      this.yueliUserInfo = user
    },
    setMusicRoomUserInfo(user: RoomUser) {
      this.musicRoomUser = user
      if (!WEBVIEW_DEBUG) storage.set('MUSIC_ROOM_USER_INFO', user)
    },
    downLoadProgress({ isErrorFlag, netWorkSpeed, percentage, totalSize, downloadedSize }: DownLoadInfo) {
      this.downLoadInfo = { isErrorFlag, netWorkSpeed, percentage, totalSize, downloadedSize }
    },
    saveLocalName(nickName: string) {
      this.userInfo.nickName = nickName
      this.musicRoomUser.nickName = nickName
    },
    switchLanguage(language: 'chinese' | 'english') {
      this.language = language
    },
    setCampMember(member: Parameters<typeof memberOf>[0]) {
      this.campMemberInfo = memberOf(member)
    },
    set_showPersonDialog(show: boolean) {
      this.showPersonDialog = show
    },
    /** Leaves nothing of the user behind; practice runs stay in the phone's database under the user's id. */
    logout() {
      this.userInfo = { ...nobody }
      this.musicRoomUser = { ...noRoomUser }
      this.yueliUserInfo = { ...noRoomUser }
      this.campMemberInfo = memberOf({})
      this.isFollowWXService = false
      this.showPersonDialog = false
      useUserStore().$reset()
      useTaskStore().$reset()
      useCalenderStore().$reset()
      if (WEBVIEW_DEBUG) return
      storage.remove('SESSION_TOKEN')
      storage.remove('TOLV_USER_INFO')
      storage.remove('USERINFO')
      storage.remove('APP_LOCAL_USER_NAME')
      storage.remove('MUSIC_ROOM_USER_INFO')
      storage.remove('MUSIC_CAMP_SWITCH_ADMIN')
      storage.remove('CAMP_NOTICE')
    },
  },
})
