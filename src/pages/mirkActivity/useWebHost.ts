import { ref } from 'vue'
import { WEBVIEW_BASEURL } from '@/data/config'
import { onLoad } from '@/phone'

/** The address of what the makers' web host tells about the activity that the page was opened for. */
export function useWebHost(name: 'activities' | 'presentDetail') {
  const address = ref('')
  onLoad(({ id }) => (address.value = `${WEBVIEW_BASEURL}/${name}?id=${id}`))
  return address
}
