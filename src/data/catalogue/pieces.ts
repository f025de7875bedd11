/*
 * Gathers the catalogues under the names that begin the score ids and finds a piece by its id. The
 * text before the first "-" picks the catalogue, whose own pieces come before the fallback ones,
 * so a built-in piece wins where both hold an id.
 */
import type { Catalogue } from './build'
import { euphonium, horn, trombone, trumpet, tuba } from './brass'
import { fallbackPieces } from './fallback'
import { classicalGuitar, percussion, piano } from './others'
import { cello, contrabass, viola, violin } from './strings'
import type { InstrumentName } from './instruments'
import type { Piece } from './types'
import { bassoon, clarinet, flute, oboe, saxophone, tenorSaxophone } from './woodwinds'

/**
 * `satisfies` demands a row for each instrument, while the declared type accepts any string as
 * key.
 */
export const catalogues: Record<string, Catalogue> = {
  Bassoon: bassoon,
  Cello: cello,
  Clarinet: clarinet,
  Euphonium: euphonium,
  Flute: flute,
  Horn: horn,
  Oboe: oboe,
  Saxophone: saxophone,
  TenorSaxophone: tenorSaxophone,
  Trombone: trombone,
  Trumpet: trumpet,
  Tuba: tuba,
  Violin: violin,
  Viola: viola,
  Contrabass: contrabass,
  Piano: piano,
  Percussion: percussion,
  ClassicalGuitar: classicalGuitar,
} satisfies Record<InstrumentName, Catalogue>

/** What stands behind a score id; `undefined` for one that the built-in catalogues do not hold. */
export const pieceOf = (id: string): Piece | undefined =>
  catalogues[id.split('-')[0]!]?.pieces.get(id) ?? fallbackPieces.get(id)
