import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { pieceOf } from '../../src/data/catalogue'
import { sharing, turnsFor } from '../ground/turns'
import { Engraver } from './engrave/engraver'
import { GENERATOR_VERSION, makeScore } from './make'

const PAGE_WIDTH = 1600
const turn = turnsFor(1, 500)

type Made = Record<'json' | 'svg', Buffer>

/**
 * Scores are made when first asked for. Those that a list names are kept; any other id that begins with an instrument has one,
 * too, and they would fill the disk. `who` asks: nobody waits behind all the scores of somebody else.
 */
export class ScoreStore {
  readonly engraver = new Engraver()
  private readonly folder: string
  /** The app asks for a score and its picture together; both come from one run. */
  private readonly making = sharing<Made | undefined>(turn)
  private readonly drawing = sharing<Buffer>(turn)

  constructor(
    dataDir: string,
    private readonly isNamed = (id: string) => !!pieceOf(id),
  ) {
    this.folder = join(dataDir, 'scores', String(GENERATOR_VERSION))
  }

  /** The score file as JSON; nothing for an id that names no instrument. */
  score = (id: string, who = '') => this.made(id, 'json', who)

  /** Its page as a picture. */
  async page(id: string, who = ''): Promise<Buffer | undefined> {
    const kept = await this.read(id, 'png')
    if (kept) return kept
    const svg = await this.made(id, 'svg', who)
    return svg && this.drawing(id, who, () => this.draw(id, svg))
  }

  private async draw(id: string, svg: Buffer): Promise<Buffer> {
    const { width = PAGE_WIDTH } = await sharp(svg).metadata()
    const page = await sharp(svg, { density: (72 * PAGE_WIDTH) / width })
      .resize(PAGE_WIDTH)
      .flatten({ background: '#fff' })
      .png()
      .toBuffer()
    await this.keep(id, 'png', page)
    return page
  }

  private made = async (id: string, kind: keyof Made, who: string) =>
    (await this.read(id, kind)) ?? (await this.making(id, who, () => this.make(id)))?.[kind]

  private async make(id: string): Promise<Made | undefined> {
    const score = await makeScore(id, this.engraver)
    if (!score) return undefined
    const made = { json: Buffer.from(JSON.stringify(score.file)), svg: Buffer.from(score.page) }
    await this.keep(id, 'svg', made.svg)
    await this.keep(id, 'json', made.json)
    return made
  }

  private path = (id: string, kind: string) => join(this.folder, `${encodeURIComponent(id)}.${kind}`)
  private read = (id: string, kind: string) => readFile(this.path(id, kind)).catch(() => undefined)

  /** What can't be kept is made anew next time: a full disk stops nobody who wants to practise. */
  private async keep(id: string, kind: string, content: Buffer) {
    if (!this.isNamed(id)) return
    const path = this.path(id, kind)
    try {
      await mkdir(this.folder, { recursive: true })
      await writeFile(`${path}.part`, content)
      await rename(`${path}.part`, path)
    } catch (error) {
      console.error(error)
    }
  }
}
