/*
 * Carries out sign-in, sharing and payment by opening the messenger's page with a task and waiting
 * for its single answer. Everything that needs the user goes through `visit`, which turns a
 * negative answer into `cancelled`. The signed-in user is kept in this module for `userInfo`.
 */
import { bench } from '../bench'
import { phoneError } from '../error'
import type { Files } from '../files/contract'
import { read } from '../media/source'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import type { Messenger, MessengerUser, OutsideAnswer, OutsideTask } from './contract'
import { openOutside } from './outside'

/**
 * Shared by every messenger made here, so a sign-in in one scope holds for the others.
 */
let user: MessengerUser | undefined

const isInstalled = () => bench.messenger !== 'off'

/** Pages hand over live records, which no message can carry. */
const plain = <T>(value: T): T => JSON.parse(JSON.stringify(value))

export function messengerFor({ ended }: Scope, files: Files, { messengerAddress }: PhoneSettings): Messenger {
  async function visit(task: OutsideTask) {
    if (!isInstalled()) throw phoneError('missing', 'the messenger is not installed')
    const answer = await new Promise<OutsideAnswer>((resolve, reject) => {
      const outside = openOutside(messengerAddress, task, ended, {
        answered(answer) {
          // `outside` is already set here, as the answer comes in a later message event.
          outside.close()
          resolve(answer)
        },
        left: reject,
      })
    })
    if (!answer.ok) throw phoneError('cancelled')
    return answer
  }

  return {
    async signIn() {
      // Assigned only after a successful visit, so a cancelled sign-in leaves the earlier user in
      // place.
      user = (await visit({ task: 'signIn' })).user
    },
    async userInfo() {
      if (!user) throw phoneError('refused', 'nobody has signed in')
      // A copy, so callers cannot change the kept record.
      return { ...user }
    },
    services: async () => (isInstalled() ? [{ id: 'weixin' }] : []),
    async share(what, scene) {
      // The pictures are read before the page opens: one that is missing rejects without showing
      // it. They travel as Blobs beside the plain record, which holds only their names.
      const pictures =
        what.type === 'image' ? await Promise.all(what.pictures.map((picture) => read(files, picture))) : []
      await visit({ task: 'share', what: plain(what), scene, pictures })
    },
    payProviders: async () => (isInstalled() ? ['wxpay'] : []),
    async pay(_provider, orderInfo) {
      await visit({ task: 'pay', orderInfo: plain(orderInfo) })
    },
  }
}
