import { ref } from 'vue'
import { WEB_HOST } from '@/data/config'
import { device, onLoad, pages, type Query } from '@/phone'

/** The address of a web page about one score of a room. Such a page turns with the phone. */
export function useRoomPage(pathFor: (query: Query) => string) {
  const address = ref('')
  onLoad((query) => {
    device.unlockOrientation()
    if (query.roomId && query.index) address.value = WEB_HOST + pathFor(query)
    else void pages.back()
  })
  return address
}
