import { existsSync, statSync } from 'node:fs'
import { appendFile, mkdir, truncate } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import { DAY } from '../../src/data/durations'
import { inTurn } from '../../src/data/inTurn'
import type { Row, Store } from '../backend/store'
import { localText } from '../backend/time'
import { newFolder } from '../files/signing'
import { checkDisk } from '../ground/disk'
import { addFilm } from './lessons'

/** Films of live rooms. They arrive piece by piece, and lie where nobody finds them by guessing. */
export function filmsIn(folder: string, store: Store) {
  const sizeOf = (path: string) => (existsSync(path) ? statSync(path).size : 0)
  const turn = inTurn()

  /** Whole or not at all: the page goes on from where the film ends. */
  async function append(path: string, piece: Buffer, at: number) {
    await mkdir(dirname(path), { recursive: true })
    checkDisk(folder)
    await appendFile(path, piece).catch(async (error) => {
      await truncate(path, at).catch(console.error)
      throw error
    })
  }

  const seatOf = ({ objectId }: Row<'_Film'>) => objectId.split('-')[0]!
  const hand = (film: Row<'_Film'>, goesOn: boolean) =>
    store.together(() => {
      const { lesson, room, url, createdAt } = film
      if (lesson) addFilm(store, lesson, url)
      else if (room)
        store.update('musicClassRoom', room, { films: { __op: 'AddUnique', objects: [{ url, begun: createdAt }] } })
      if (!goesOn) store.remove('_Film', film.objectId)
    })

  return {
    /** Adds a piece whose place is `at`. Answers how much is there: one that came twice changes nothing. */
    async add(
      seat: string,
      piece: Buffer,
      { at, kind, lesson, room, origin }: Record<'kind' | 'lesson' | 'origin', string> & { at: number; room?: string },
    ) {
      const objectId = `${seat}-${lesson}`
      const { url } = store.together(() => {
        const known = store.get('_Film', objectId)
        if (known) return known
        const url = `${origin}/media/${newFolder()}lesson.${kind}`
        const film = store.create('_Film', { lesson, room, url }, { objectId })
        // however its page is left, it is found there
        hand(film, true)
        return film
      })
      const path = join(folder, new URL(url).pathname.replace('/media/', ''))
      return turn(async () => {
        if (sizeOf(path) === at) await append(path, piece, at)
        return sizeOf(path)
      })
    },

    /** The film of a room itself. */
    addressOf: (seat: string) => store.get('_Film', `${seat}-`)?.url,

    /** Hands a seat's films to their lessons, or to the room. While they `goOn`, more may come after a broken line. */
    finish(seat: string, goOn: boolean) {
      for (const film of store.all('_Film')) if (seatOf(film) === seat) hand(film, goOn)
    },

    /** Those that a stop of the server has left behind. Whoever films goes on with theirs once the line is back. */
    finishOthers(seats: Set<string>) {
      const longAgo = localText(new Date(Date.now() - DAY))
      for (const film of store.all('_Film')) if (!seats.has(seatOf(film))) hand(film, film.createdAt > longAgo)
    },
  }
}
