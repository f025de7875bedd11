/*
 * Lets the user pick or take pictures and videos through a hidden file input, and hands back paths
 * instead of `File` objects. Every picker goes through `choose`, then copies the chosen files into
 * temporary files; a picked video is measured as well. Cancelling rejects with `cancelled` before
 * anything is copied.
 */
import { phoneError } from '../error'
import type { Files } from '../files/contract'

type From = ('camera' | 'album')[]

/** Without `camera` the phone offers both its album and its camera. */
interface Choice {
  accept: 'image/*' | 'video/*'
  count?: number
  camera?: boolean
}

/**
 * Only `['camera']` alone counts; with `['album']`, both or nothing, `capture` stays unset.
 */
const onlyCamera = (from?: From) => from?.length === 1 && from[0] === 'camera'

function choose({ accept, count = 1, camera }: Choice): Promise<File[]> {
  const input = document.createElement('input')
  input.type = 'file'
  input.accept = accept
  input.multiple = count > 1
  if (camera) input.capture = 'environment'
  input.hidden = true
  document.body.append(input) // iOS forgets an input that is in no document
  return new Promise<File[]>((resolve, reject) => {
    // `multiple` sets no upper limit, so a choice of 12 with a count of 9 is cut to the first 9.
    input.onchange = () => resolve([...input.files!].slice(0, count))
    input.oncancel = () => reject(phoneError('cancelled'))
    input.click()
  }).finally(() => input.remove())
}

async function pick(files: Files, choice: Choice) {
  const paths = []
  // One after another, so the paths keep the order of the choice.
  for (const file of await choose(choice)) paths.push(await files.temporary(file.name, file))
  return paths
}

const pickOne = async (files: Files, choice: Choice) => (await pick(files, choice))[0]!

export const pickers = (files: Files) => ({
  pickPictures: ({ count = 9, from }: { count?: number; from?: From } = {}) =>
    pick(files, { accept: 'image/*', count, camera: onlyCamera(from) }),
  takePicture: () => pickOne(files, { accept: 'image/*', camera: true }),
  recordVideo: () => pickOne(files, { accept: 'video/*', camera: true }),
  async pickVideo({ from }: { from?: From } = {}) {
    const path = await pickOne(files, { accept: 'video/*', camera: onlyCamera(from) })
    // The measures are read from the temporary copy, and are simply absent when the browser cannot
    // read the film.
    return { path, ...(await measure(await files.address(path))) }
  },
})

/** Nothing of a film that only other phones can play: some browsers have no H.265, none has an old 3GP. */
function measure(address: string) {
  const video = document.createElement('video')
  video.preload = 'metadata'
  return new Promise<{ width?: number; height?: number; duration?: number }>((resolve) => {
    video.onloadedmetadata = () =>
      resolve({ width: video.videoWidth, height: video.videoHeight, duration: video.duration })
    // Resolves instead of rejecting, so an unplayable film still gives its path.
    video.onerror = () => resolve({})
    video.src = address
  })
}
