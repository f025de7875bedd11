/**
 * The resource files of the practice features: on the phone, in the score store, and in the makers' file service.
 * `nativeUtil` and `localJSON` have operations of the same names for other places: import those from their modules.
 */
export { asResourceLoad, asResourceMusicHandPositionHPLoad } from './asResourceLoad'
export * from './batch'
export { downLoadAbort, downloadTargetFile } from './download'
export { whyNotFetched } from './room'
export { fetchFiles } from './fetchFiles'
export * from './localFiles'
export * from './resourceLists'
export * from './scoreFiles'
export { getOssSafeUrlByUrl } from './signedAddress'
export * from './trainIndexStorage'
export * from './uploadFileToOss'
