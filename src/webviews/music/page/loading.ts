/*
 * Opens a piece: reads its score and, in review, the stored take, shows the picture, then readies
 * the player and the menus. `loadPiece` wraps `load`, so a failure in an awaited step ends in one
 * place with the cover down again. The instrument's sound, the fingerings and the studio load
 * alongside without being awaited; if they fail, the score still opens.
 */
import { storage, type PageParams } from '@/phone'
import { emptyAbove } from '@/webviews/shared/overlay/range'
import { readFile } from '@/webviews/shared/page/files'
import { $toast, prepareMessages } from '@/webviews/shared/page/messages'
import { cover } from './cover'
import type { PageParts } from './parts'
import { readTake } from './review'
import { readScore } from './scoreFile'
import type { PageState } from './state'
import type { Studio } from './studio'

interface Parts extends Pick<PageParts, 'studio' | 'state' | 'modes' | 'review'> {
  picture: { loadScore(source: string, version: string): Promise<void> }
}

/** These pictures have the title in them. */
const TITLED = ['20191130', '20200423', '20201020']

export async function loadPiece(piece: PageParams, parts: Parts) {
  try {
    await load(piece, parts)
  } catch (error) {
    console.error('score not loaded:', error)
    parts.state.pageMenu = false
    $toast('加载乐谱文件失败')
    cover.fail()
  }
}

async function load(piece: PageParams, { studio, state, modes, review, picture }: Parts) {
  const { player } = studio
  const settings = storage.get('MUSIC_SCORE_TEST_PARAMS')
  const id = piece.musicId!
  // The instrument is the part of the id before the first hyphen: `Trumpet-12` gives `Trumpet`.
  const instrument = id.split('-')[0]!
  player.musicId = id
  player.cursorMoveType = settings?.cursorMoveType ?? 'jump'
  player.loadInstrument(instrument).catch((error) => console.warn('no sound of the instrument:', error))
  void loadFingerings(piece, state)

  // a take is shown in the order in which it was played
  const take = piece.pageType === 'REVIEW' ? await readTake(piece) : undefined
  const { svg, score } = await readScore(piece)
  await picture.loadScore(svg ?? `${id}.png`, score.version)
  // The score can be read from here on, while the player is still loading.
  cover.lift()
  // The take wins as a whole: one without `isCloseRepeat` gives `false`, whatever the stored
  // settings say.
  await player.loadScore(score, instrument, Boolean((take ?? settings)?.isCloseRepeat))
  player.init()

  if (score.scorePara?.distinguish_between_melody_and_accompaniment)
    state.bottomControl.customMelodyAndAccompany = 'all'
  state.metroMeter = metreOf(studio)
  state.emptyAbove = emptyAbove(player.scoreInfo!)
  state.musicName = TITLED.includes(score.version) ? '' : piece.musicScoreName
  state.review.example = 'STOP'
  // Comes before the take is opened, as it clears the range and the current note.
  modes.set('SELECT_RANGE')
  if (take) await review.openStoredTake(piece, take)
  state.pageMenu = true
  prepareMessages()
  // while people still read
  studio.load(instrument === 'Piano').catch((error) => console.warn('no take could begin yet:', error))
}

/** Many instruments have no chart, and so no file. */
async function loadFingerings({ handPostionPath = '' }: PageParams, state: PageState) {
  const chart = await readFile('', handPostionPath)
  try {
    if (chart) state.handPositionData = JSON.parse(chart)
  } catch (error) {
    // `handPositionData` keeps its former value, and the piece opens all the same.
    console.warn('fingerings not read:', error)
  }
}

export const metreOf = ({ player: { mainEngine } }: Studio) => `${mainEngine.numerator}/${mainEngine.denominator}`
