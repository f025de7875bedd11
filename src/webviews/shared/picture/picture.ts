import { files } from '@/phone'
import { arriving } from '@/phone/arriving'
import { parseDrawing } from './drawing'

const PATIENCE = 10_000 // ms

/**
 * Puts a score's picture into its place, and resolves once it is displayed with a size: what is drawn over it needs that.
 * `source` is markup, a file name or an address, as the version says; an empty one only clears the place.
 */
export async function showPicture(place: Element, source: string, version: string): Promise<void> {
  place.replaceChildren()
  if (!source) throw new Error('a score without a picture')
  const picture = version ? await loadImage(await addressOf(source, version)) : parseDrawing(source)
  place.replaceChildren(picture)
  await displayed(picture)
  picture.id = 'score-png'
}

function addressOf(source: string, version: string): string | Promise<string> {
  if (version !== '20201020') return source
  if (!files.isName(source)) throw new Error(`${source} is no file's name`)
  return files.address(`_doc/musicImg/${source}`)
}

async function loadImage(address: string): Promise<HTMLImageElement> {
  const image = new Image()
  image.src = address
  await arriving(image.decode(), PATIENCE)
  return image
}

function displayed(picture: Element): Promise<unknown> {
  const hasSize = new Promise<void>((resolve) => {
    const sizes = new ResizeObserver(() => {
      if (!picture.clientWidth || !picture.clientHeight) return
      sizes.disconnect()
      resolve()
    })
    sizes.observe(picture)
  })
  return arriving(hasSize, PATIENCE)
}
