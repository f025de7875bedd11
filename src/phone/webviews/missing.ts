import { topLayer } from '../layers'

/** A page of the app's own that the frame was to load. */
export const isAppPage = ({ src, srcdoc }: HTMLIFrameElement) =>
  !srcdoc && /\/hybrid\/html\/pages\/\w+\/index\.html/.test(src)

/**
 * Says in the frame that its page could not be loaded, with a way back. Nothing is fetched for that but the picture: the
 * network may be gone.
 */
export function showMissing(element: HTMLIFrameElement) {
  const root = document.documentElement.cloneNode() as HTMLElement
  const styles = [...document.querySelectorAll('style, link[rel="stylesheet"]')].map((style) => style.outerHTML)
  root.innerHTML = `<head>${styles.join('')}</head>
    <body style="display: grid; height: 100vh; place-content: center; background: var(--paper)">
      <div class="empty" role="alert">
        <img src="/static/svg/empty/offline.svg" alt="" />
        这个页面暂时打不开
        <div><button class="van-button van-button--default van-button--normal">返回</button></div>
      </div>
    </body>`
  element.onload = () => {
    // the phone's back key, for a view of its own and for one in a page
    element.contentDocument!.querySelector('button')!.onclick = () => topLayer()?.onBack()
  }
  element.srcdoc = `<!doctype html>${root.outerHTML}`
}
