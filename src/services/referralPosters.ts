import { WEB_HOST } from '@/data/config'
import { answer, httpAjax } from './request'

interface Template {
  url: string
  id: number
}
/** Ready-made posters, the first of which leads to those with an own photo; of the latter a preview, a frame, a thumbnail. */
type Templates = Record<'recommendList' | 'imgList' | 'changeList' | 'changeListtwo', Template[]>

const own = (...names: string[]) => names.map((name, id) => ({ url: `/static/myStudent/${name}.png`, id }))
const OWN: Templates = {
  recommendList: own('poster0', 'poster1', 'poster2'),
  imgList: own('poster1-0', 'poster2-0', 'poster3-0'),
  changeList: own('poster1-1', 'poster2-1', 'poster3-1'),
  changeListtwo: own('poster1-2', 'poster2-2', 'poster3-2'),
}

/** As the makers have set them; without a line those of the app. */
export async function getPosterTemplates(): Promise<Templates> {
  const address = `${WEB_HOST}/music20191209/musicJSON/recommendTemplatePicture.json`
  const { data } = await answer(() => httpAjax<Partial<Templates>>(address, 'GET', {}, true))
  return { ...OWN, ...data }
}
