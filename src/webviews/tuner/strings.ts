import { computed, ref, shallowRef } from 'vue'
import { isInTune } from '@/webviews/shared/tools/verdict'

export type Strings = keyof typeof STRINGS

interface TunedString {
  type: string
  /** The open string, as a MIDI note. */
  halftone: number
  /** Where its peg's head lies on the picture, in % from the left and the top. */
  peg: readonly [number, number]
}

const BOWED = [
  [85, 55],
  [85, 33],
  [15, 42],
  [15, 64],
] as const
const PLUCKED = [
  [88, 62],
  [88, 42],
  [88, 22],
  [12, 22],
  [12, 42],
  [12, 62],
] as const

const strings = (letters: string, halftones: number[], pegs: readonly (readonly [number, number])[]): TunedString[] =>
  halftones.map((halftone, i) => ({ type: letters[i]!, halftone, peg: pegs[i]! }))

/** The strings of each instrument by their position, which counts from 1: the thinnest, as players count. */
export const STRINGS = {
  violin: strings('EADG', [76, 69, 62, 55], BOWED),
  cello: strings('ADGC', [57, 50, 43, 36], BOWED),
  guita: strings('EBGDAE', [64, 59, 55, 50, 45, 40], PLUCKED),
}

/** In semitones. Strings slip down by any amount, but break before they are wound up much farther than this. */
const TIGHTEST = 3

const HIGHEST = 80
/** The cello's lowest string is 36 itself, and has to be heard while it is flat. */
const LOWEST: Record<Strings, number> = { violin: 36, cello: 30, guita: 36 }

/** An instrument that is tuned one string after the other. */
export function useStrings(first: Strings, position: number) {
  const instrumentType = shallowRef(first)
  const index = ref(position - 1)
  const string = computed(() => STRINGS[instrumentType.value][index.value]!)
  /** Of the last reading, in semitones; nothing before the first one. */
  const offset = ref<number>()
  /** The string that sounds, most likely; nothing since another one was chosen, or when none can sound so. */
  const heard = shallowRef<TunedString>()
  const isHeard = computed(() => heard.value === string.value)
  /** Its letter, if it isn't the chosen one. Who would turn that one's peg now, turns on until the string breaks. */
  const other = computed(() => (isHeard.value ? undefined : heard.value?.type))
  const isTuned = computed(() => offset.value !== undefined && isInTune(offset.value))

  /** Takes a MIDI note with a fraction. Silence changes nothing. */
  function changePitch(reading: number) {
    if (reading > HIGHEST || reading < LOWEST[instrumentType.value]) return
    offset.value = reading - string.value.halftone
    const isTight = offset.value > 0 && offset.value <= TIGHTEST
    heard.value = isTight ? string.value : slippedTo(reading)
  }
  /** The lowest string that can have slipped to a note, or is a little too high. Above them all it is no open string. */
  function slippedTo(reading: number) {
    const strings = STRINGS[instrumentType.value]
    const [highest] = strings
    if (reading > highest!.halftone + TIGHTEST) return undefined
    return strings.findLast(({ halftone }) => reading <= halftone + 1) ?? highest
  }
  function choose(position: number) {
    index.value = position - 1
    heard.value = undefined
  }
  function chooseInstrument(type: Strings) {
    instrumentType.value = type
    choose(1)
  }
  const chosen = computed(() => index.value + 1)
  return {
    instrumentType,
    string,
    position: chosen,
    offset,
    isHeard,
    other,
    isTuned,
    changePitch,
    choose,
    chooseInstrument,
  }
}
