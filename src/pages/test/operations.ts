import { formateDuration, getCurrentDate, getDateTimeByDeltaSecond, getHour } from '@/data/dates'
import { isUndef, parseSceneParams, removeByValue } from '@/data/values'
import {
  closeDatabase,
  deleteMusic,
  dropTable,
  getLocalSummaryToday,
  getSummaryRangeByUserId,
  getTrainRangeByUserId,
  insertBmobTrainDataItem,
  insertNewStudentTrain,
  searchStudentTrainOrderByDay,
  searchStudentTrainOrderByDayMusicScore,
  selectMaxData,
  selectStudentNewTranList,
  selectTrainGroupByDay,
  updateStudentTrain,
} from '@/practice'
import { isChineseMode, loadLanguage, switch2English } from '@/services/account/language'
import { startAudioCapture, startVideoCapture, stopAudioCapture, uploadImg } from '@/services/capture'
import {
  downloadDemoScoreJson,
  getDemoScoreConfigJson,
  manageTrainRecordItem,
  matchTrainTime,
  matchTrainTimeByMin,
} from '@/services/catalogue'
import { checkBeforeEntering } from '@/services/files'
import { localJSON } from '@/services/files/localJSON'
import {
  deleteFileByLocalPath,
  downloadFile,
  fileSystemInfo,
  getFilesFromLocalPath,
  getOsType,
  loadAudioPlayer,
  saveCapture,
} from '@/services/files/nativeUtil'
import { resourceFile } from '@/services/files/resourceFile'
import {
  getAuthority,
  getDownZipFile,
  initFileSystem,
  loadPlayRecord,
  saveMsPlayRecordQueue,
  toAuthoritySettingPage,
} from '@/services/ioSystemAPI'
import { getappUserInfo, getBmobUserId, getCrntUserInfo } from '@/services/currentUser'
import { alert } from '@/services/feedback'
import { getAudioAuthority, getCameraAuthority, requestPermission } from '@/services/permissions'
import { ScreenRecorder } from '@/services/screenRecorder'
import { closeMusicWebview, getNoiseDetectWebview, setMetronome } from '@/services/webviews'

/** What the app's layers offer and no page asks for. */
export const OPERATIONS: Record<string, (...values: never[]) => unknown> = {
  ...localJSON,
  ...resourceFile,
  alert,
  checkBeforeEntering,
  closeDatabase,
  closeMusicWebview,
  deleteFileByLocalPath,
  deleteMusic,
  downloadDemoScoreJson,
  downloadFile,
  dropTable,
  fileSystemInfo,
  formateDuration,
  getappUserInfo,
  getAudioAuthority,
  getAuthority,
  getBmobUserId,
  getCameraAuthority,
  getCrntUserInfo,
  getCurrentDate,
  getDateTimeByDeltaSecond,
  getDemoScoreConfigJson,
  getDownZipFile,
  getFilesFromLocalPath,
  getHour,
  getLocalSummaryToday,
  getNoiseDetectWebview,
  getOsType,
  getSummaryRangeByUserId,
  getTrainRangeByUserId,
  hideCameraWindow: ScreenRecorder.hideCameraWindow,
  initFileSystem,
  insertBmobTrainDataItem,
  insertNewStudentTrain,
  isChineseMode,
  isUndef,
  loadAudioPlayer,
  loadLanguage,
  loadPlayRecord,
  manageTrainRecordItem,
  matchTrainTime,
  matchTrainTimeByMin,
  parseSceneParams,
  removeByValue,
  requestPermission,
  saveCapture,
  saveMsPlayRecordQueue,
  searchStudentTrainOrderByDay,
  searchStudentTrainOrderByDayMusicScore,
  selectMaxData,
  selectStudentNewTranList,
  selectTrainGroupByDay,
  setMetronome,
  showCameraWindow: ScreenRecorder.showCameraWindow,
  startAudioCapture,
  startVideoCapture,
  stopAudioCapture,
  switch2English,
  toAuthoritySettingPage,
  updateStudentTrain,
  uploadImg,
}
