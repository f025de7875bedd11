/** Pictures that are put together on the phone, to be shared. */
export { faceFor } from './face'
export { drawPoster, savePoster, type Piece, type PosterSize } from './poster'
export { drawQrCode } from './qrCode'
