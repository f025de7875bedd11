import { DIALOGS, screenElement } from '../layers'
import { openFrame } from '../webviews/webviews'
import './camera.css'
import { stopStream } from './film'

/** What the front camera sees, as in a mirror. Without a camera the picture stays dark. */
function camera() {
  const picture = Object.assign(document.createElement('video'), { autoplay: true, muted: true, playsInline: true })
  picture.className = 'camera'
  const opened = openCamera()
  void opened.then((stream) => (picture.srcObject = stream ?? null))
  return {
    picture,
    close() {
      picture.remove()
      void opened.then(stopStream)
    },
  }
}

async function openCamera() {
  try {
    return await navigator.mediaDevices.getUserMedia({ video: { facingMode: 'user' } })
  } catch {
    return undefined
  }
}

/** A small window with the camera's picture, above pages and web views. Its place is in shares of the screen. */
export function cameraWindow() {
  let shown: ReturnType<typeof camera> | undefined
  return {
    show({ x, y, w, h }: Record<'x' | 'y' | 'w' | 'h', number>) {
      shown ??= camera()
      const [left, top, width, height] = [x, y, w, h].map((share) => `${share * 100}%`)
      Object.assign(shown.picture.style, { left, top, width, height, zIndex: DIALOGS - 3 })
      screenElement().append(shown.picture)
    },
    hide() {
      shown?.close()
      shown = undefined
    },
  }
}

/** A web view over the camera's picture, which shows wherever the page is transparent. It ends like any other. */
export function openCameraView(address: string) {
  const frame = openFrame(address, 'CAMERA_WEBVIEW')
  if (frame.layer) return // a second tap
  frame.show()
  const { picture, close } = camera()
  picture.classList.add('behind')
  picture.style.zIndex = frame.element.style.zIndex
  frame.element.style.background = 'none'
  frame.element.before(picture)
  frame.onClose(close, { window, ended: new AbortController().signal })
}
