import { keepAwake } from '../device/awake'
import { openOutside } from '../messenger/outside'
import { front } from '../pages/stack'
import type { Scope } from '../scope'
import type { PhoneSettings } from '../settings'
import type { VideoRoom } from './contract'

type Callback = (result: { index: string }) => void

/** The video room is a page of its own over the app, which is hidden meanwhile. */
export function videoRoom(scope: Scope, { roomAddress }: PhoneSettings): VideoRoom {
  const enter = (method: keyof VideoRoom) => async (params: object, callback?: Callback) => {
    const below = front()
    function close(index: string) {
      keepAwake(scope, false)
      below?.show()
      callback?.({ index })
    }
    // pages hand over live records, which no message can carry
    const task = { task: 'room', method, params: JSON.parse(JSON.stringify(params)) } as const
    const room = openOutside(roomAddress, task, scope.ended, {
      answered({ index = '1' }) {
        if (index === '0') return callback?.({ index })
        room.close()
        close(index)
      },
      left: ({ code }) => close(code === 'cancelled' ? '1' : '3'),
    })
    below?.hide()
    keepAwake(scope, true)
  }
  return {
    show: enter('show'),
    showOnetoN: enter('showOnetoN'),
    showRecordVideo: enter('showRecordVideo'),
    showMore: enter('showMore'),
    showMonitor: enter('showMonitor'),
  }
}
