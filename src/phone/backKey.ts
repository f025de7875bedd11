/** For an iframe with a page of another address, which no call reaches. It says by a message whether it wants the back key. */
export function backKeyOf(frame: HTMLIFrameElement, signal: AbortSignal): () => boolean {
  let isWanted = false
  window.addEventListener(
    'message',
    ({ source, data }) => {
      if (source === frame.contentWindow && typeof data?.wantsBack === 'boolean') isWanted = data.wantsBack
    },
    { signal },
  )
  /** Whether the page has taken it. */
  return () => {
    if (isWanted) frame.contentWindow!.postMessage('back', '*')
    return isWanted
  }
}
