import { existsSync, statSync } from 'node:fs'
import { appendFile, mkdir } from 'node:fs/promises'
import { dirname, join } from 'node:path'
import type { Store } from '../backend/store'
import { newFolder } from '../files/signing'
import { addFilm } from './lessons'

/** Films of live rooms. They arrive piece by piece, and lie where nobody finds them by guessing. */
export function filmsIn(folder: string, store: Store) {
  const sizeOf = (path: string) => (existsSync(path) ? statSync(path).size : 0)

  return {
    /** Adds a piece whose place is `at`. Answers how much is there: one that came twice changes nothing. */
    async add(
      seat: string,
      piece: Buffer,
      { at, kind, lesson, origin }: Record<'kind' | 'lesson' | 'origin', string> & { at: number },
    ) {
      const name = `${newFolder()}lesson.${kind}`
      const { url } =
        store.get('_Film', seat) ??
        store.create('_Film', { lesson, url: `${origin}/media/${name}` }, { objectId: seat })
      const path = join(folder, new URL(url).pathname.replace('/media/', ''))
      if (sizeOf(path) === at) {
        await mkdir(dirname(path), { recursive: true })
        await appendFile(path, piece)
      }
      return sizeOf(path)
    },

    /** Hands a film to its lesson and answers its address. While it `goesOn`, more may come after a broken line. */
    finish(seat: string, goesOn: boolean): string | undefined {
      const film = store.get('_Film', seat)
      if (!film) return undefined
      store.together(() => {
        if (film.lesson) addFilm(store, film.lesson, film.url)
        if (!goesOn) store.remove('_Film', seat)
      })
      return film.url
    },

    /** Those that a stop of the server has left behind, unless their room went on. */
    finishOthers(seats: Set<string>) {
      for (const { objectId } of store.find('_Film', { limit: 500 }))
        if (!seats.has(objectId)) this.finish(objectId, false)
    },
  }
}
