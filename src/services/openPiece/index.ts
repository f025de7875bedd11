/** The road by which every native page opens a piece on the score page. */
export { openPiece, type Opening } from './openPiece'
export { libraryPiece, localPiece, syllabusPiece, type Demo, type LibraryScore } from './pieces'
export { isScoreReady, isProjecting } from './options'
