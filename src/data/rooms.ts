import type { ScoreImage } from './backend'

/** As much as the server takes at once: everybody waits while one request is heard. */
export const LONGEST_LIST = 1000

/** Somebody in a room, as the others see them. */
export interface Somebody {
  id: string
  nickName: string
  microphone: boolean
  camera: boolean
  /** Their page films the room at this moment. */
  films: boolean
  /** Those that they are in here. Guests are in none. */
  lessons: string[]
  /** Nothing has come from their page for a while, and nobody said goodbye. */
  isLost?: boolean
}
/** What a page says of its sound and picture. */
export interface Media extends Pick<Somebody, 'microphone' | 'camera' | 'films'> {
  /** Seats with which a call stands at this moment. */
  reaches: string[]
}

/** A line on the board, or a piece that goes on with it. Lengths are shares of the page's width. */
export interface Stroke {
  id: string
  /** The page's picture; "" is the blank sheet. */
  page: string
  /** "" rubs out. */
  colour: string
  /** x and y in turn. */
  points: number[]
  /** How many of the line's numbers came before this piece. */
  at?: number
}

/** The scores of a room, with all that was drawn on them. */
export interface Marked {
  images: ScoreImage[]
  board: Stroke[]
}

/** What one page tells the others through the server. An empty call asks for a new one. */
export type Said =
  | { call: string; description?: RTCSessionDescriptionInit; candidate?: RTCIceCandidateInit }
  | { media: Media }
  | { stroke: Stroke }
  | { clear: string }
  | { page: string }

/** Another room, in which the lesson is held by now. */
export type Elsewhere = Pick<Entry, 'channel' | 'method'>

export type Heard =
  | People
  | { from: string; data: Said }
  | { replaced: true }
  | { elsewhere: Elsewhere }
  /** They are no longer in the lesson, or not at this time. */
  | { changed: true }
  /** Their lesson has ended, and the room belongs to the next one. */
  | { over: true }
  /** The room's scores have changed. */
  | { images: ScoreImage[] }
  /** Another lesson has begun, so this page begins another film. */
  | { film: string }

export interface People {
  title: string
  people: Somebody[]
  /** Names of those who belong here and haven't come. */
  awaited: string[]
  /** The lesson's time is. */
  isOver: boolean
  /** The room's owner has deleted it. Whoever is there stays, but finds no way back. */
  isDeleted: boolean
}

/** What the phone tells the page, as far as the server has to know it. */
export interface Entry {
  /** Known to the page and the server alone; the same one enters again after a broken line. */
  seat: string
  method: 'show' | 'showOnetoN' | 'showRecordVideo' | 'showMore' | 'showMonitor'
  channel: string
  token: string
  user: string
  nickName: string
  media: Media
  /** What lies on the board here, for a room that the server no longer knows. Others begin with their first score. */
  page?: string
  isVisitor?: boolean
  option?: { lessonId?: string; role?: string; memberLimit?: number }
}

export type Entered =
  | (People & {
      code: '0000'
      /** The seat as the others know it. */
      id: string
      images: ScoreImage[]
      board: Stroke[]
      page: string
      /** Which film this page makes, if any: that of a lesson, or of the room itself (""). */
      film?: string
      iceServers: RTCIceServer[]
    })
  /** "0001" full, "0002" no such room, or not in this lesson. */
  | { code: '0001' | '0002' }
  | ({ code: '0003' } & Elsewhere)
