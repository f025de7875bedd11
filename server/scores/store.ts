import { mkdir, readFile, rename, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import sharp from 'sharp'
import { Engraver } from './engrave/engraver'
import { GENERATOR_VERSION, makeScore } from './make'

const PAGE_WIDTH = 1600

/** Scores are made when first asked for, and kept. */
export class ScoreStore {
  readonly engraver = new Engraver()
  private readonly folder: string
  private readonly running = new Map<string, Promise<boolean>>()

  constructor(dataDir: string) {
    this.folder = join(dataDir, 'scores', String(GENERATOR_VERSION))
  }

  /** The score file as JSON; nothing for an id that names no instrument. */
  score = (id: string) => this.made(id, 'json')

  /** Its page as a picture. */
  async page(id: string): Promise<Buffer | undefined> {
    const kept = await this.read(id, 'png')
    if (kept) return kept
    const svg = await this.made(id, 'svg')
    if (!svg) return
    const { width = PAGE_WIDTH } = await sharp(svg).metadata()
    const page = await sharp(svg, { density: (72 * PAGE_WIDTH) / width })
      .resize(PAGE_WIDTH)
      .flatten({ background: '#fff' })
      .png()
      .toBuffer()
    await this.write(id, 'png', page)
    return page
  }

  private async made(id: string, kind: 'json' | 'svg'): Promise<Buffer | undefined> {
    return (await this.read(id, kind)) ?? ((await this.make(id)) ? this.read(id, kind) : undefined)
  }

  /** The app asks for a score and its picture together; both come from one run. */
  private make(id: string): Promise<boolean> {
    const running = this.running.get(id)
    if (running) return running
    const run = this.makeAnew(id).finally(() => this.running.delete(id))
    this.running.set(id, run)
    return run
  }

  private async makeAnew(id: string): Promise<boolean> {
    const score = await makeScore(id, this.engraver)
    if (!score) return false
    await this.write(id, 'svg', score.page)
    await this.write(id, 'json', JSON.stringify(score.file))
    return true
  }

  private path = (id: string, kind: string) => join(this.folder, `${encodeURIComponent(id)}.${kind}`)
  private read = (id: string, kind: string) => readFile(this.path(id, kind)).catch(() => undefined)

  private async write(id: string, kind: string, content: string | Buffer) {
    const path = this.path(id, kind)
    await mkdir(this.folder, { recursive: true })
    await writeFile(`${path}.part`, content)
    await rename(`${path}.part`, path)
  }
}
