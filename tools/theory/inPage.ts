import '@vexflow-fonts/leland/index.css'
import { modeOn, pentatonic } from '../../src/webviews/musicTheory/shared/tables/pentatonic'
import { parseNotes } from '../../src/webviews/musicTheory/shared/parseNotes'
import { drawSamples } from './samples'
import { picture, staff, type Picture } from './sheet'
import { drawTables } from './tables'

/** Draws every picture; each stands in an element of its own. */
export async function drawAll(): Promise<Picture[]> {
  await document.fonts.load('30pt Leland', '\uE050')
  return [...drawModes(), ...drawTables(), ...(await drawSamples())]
}

/** The options of the questions on pentatonic modes. */
const drawModes = () =>
  pentatonic.flatMap(({ tonic, modes }, i) =>
    modes.map((mode, k) => {
      const { host, file } = picture(`theory/img/music/${String(i + 1).padStart(2, '0')}/${k + 1}.jpg`, 320)
      staff(host, { items: parseNotes(modeOn(tonic, mode).join(' ')), end: true, scale: 1, height: 110 })
      return { file, id: host.id }
    }),
  )
