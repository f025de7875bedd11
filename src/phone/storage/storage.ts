import { ownName } from '../bench'
import type { Storage } from './contract'
import { storageOver } from './storageOver'

const TEXTS = 'texts'

/** On the disk, not only on its way there: the phone may run out of power next. */
const changing = (db: IDBDatabase) => db.transaction(TEXTS, 'readwrite', { durability: 'strict' })

/** What an IndexedDB request answers. */
function answer<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  })
}

async function readAll(db: IDBDatabase) {
  const store = db.transaction(TEXTS).objectStore(TEXTS)
  const [keys, texts] = await Promise.all([answer(store.getAllKeys()), answer<string[]>(store.getAll())])
  return new Map(keys.map((key, k) => [String(key), texts[k]!]))
}

function connect(): Promise<IDBDatabase> {
  const opening = indexedDB.open(ownName('keys'))
  opening.onupgradeneeded = () => opening.result.createObjectStore(TEXTS)
  return answer(opening)
}

/** The keys live in memory and go to IndexedDB as they change: `localStorage` is too small for the catalogue. */
export async function openStorage(): Promise<Storage> {
  let db = await connect()
  const texts = await readAll(db)

  let changes: IDBObjectStore | undefined
  /** One transaction for all changes of a turn, committed with it: a reload may follow at once. */
  function store() {
    if (changes) return changes
    const transaction = changing(db)
    queueMicrotask(() => {
      changes = undefined
      transaction.commit()
    })
    return (changes = transaction.objectStore(TEXTS))
  }

  async function connectAgain() {
    try {
      db = await connect()
      db.onclose = reopen
      store().clear()
      for (const [key, text] of texts) store().put(text, key)
    } catch (error) {
      console.error('keys are not kept: ', error)
    }
  }
  let reopening: Promise<void> | undefined
  /** A full phone ends the connection. Until there is room again, the keys last as long as the app runs. */
  const reopen = () => (reopening ??= connectAgain().finally(() => (reopening = undefined)))

  /** By itself: there may be room for this key, and none for others that changed with it. */
  const write = (key: string) =>
    new Promise<boolean>((answer) => {
      const transaction = changing(db)
      transaction.oncomplete = () => answer(true)
      transaction.onabort = () => answer(false)
      transaction.objectStore(TEXTS).put(texts.get(key) ?? '', key)
    })

  db.onclose = reopen
  return storageOver(
    texts,
    (key, text) => {
      try {
        if (text === undefined) store().delete(key)
        else store().put(text, key)
      } catch {
        void reopen()
      }
    },
    (key) => write(key).catch(() => reopen().then(() => write(key).catch(() => false))),
  )
}
