import type { Shape } from './shape.ts'

export interface Recipe {
  /** Sound of the soundfont, counted from 0. */
  program: number | 'drums'
  /** `highest:recorded` of every zone, in notes; a zone begins above the one before it. */
  zones: string
  /** Blown or bowed when not given. */
  shape?: Shape
  /** The player lets long notes die away. */
  fades?: true
  /** Seconds in which a note ends. */
  release?: number
}

// the zones are the soundfont's own, so that no recording is stretched twice
export const RECIPES: Record<string, Recipe> = {
  Flute: { program: 73, zones: '62:61 65:64 68:67 71:71 75:74 78:78 81:80 84:84 88:87 127:91' },
  Oboe: { program: 68, zones: '63:63 65:64 68:67 71:70 75:74 79:79 83:82 127:86' },
  Clarinet: {
    program: 71,
    zones: '53:52 56:56 59:59 62:61 65:65 68:68 70:70 72:72 76:74 80:78 84:82 127:87',
    fades: true,
  },
  Bassoon: {
    program: 70,
    zones: '35:35 37:37 40:40 43:43 46:46 49:49 52:52 55:55 58:58 61:61 64:64 67:67 70:70 127:73',
  },
  Saxophone: { program: 65, zones: '51:50 54:54 57:56 60:60 63:62 67:67 70:70 73:72 77:76 80:80 127:83', fades: true },
  TenorSaxophone: { program: 66, zones: '47:47 50:49 53:52 56:55 59:58 62:62 66:65 70:69 73:73 127:75', fades: true },

  Horn: { program: 60, zones: '40:39 46:45 52:51 58:57 64:63 70:69 127:75' },
  Trumpet: { program: 56, zones: '57:55 60:60 63:62 66:64 71:67 75:72 79:77 127:82' },
  Trombone: { program: 57, zones: '43:43 46:46 48:48 51:51 54:53 58:58 60:60 63:63 65:65 67:67 70:70 127:75' },
  Tuba: { program: 58, zones: '34:30 40:38 44:42 49:47 54:52 59:57 83:62', fades: true },

  Violin: { program: 40, zones: '58:56 61:59 64:62 67:65 71:68 74:74 77:77 80:80 83:83 86:86 89:89 93:92 127:98' },
  Viola: { program: 41, zones: '50:49 53:52 56:55 59:58 62:61 65:64 68:67 71:70 74:73 77:76 80:79 83:82 127:86' },
  Cello: {
    program: 42,
    zones: '39:37 42:40 45:43 48:46 51:49 54:52 57:55 60:58 63:61 66:64 69:67 72:70 75:73 78:76 127:79',
  },
  Contrabass: { program: 43, zones: '29:29 32:32 35:35 38:38 41:41 44:44 48:47 53:50 127:55' },
  Erhu: { program: 110, zones: '64:62 67:65 71:68 75:74 79:77 84:83 127:89', release: 0.3 },

  Piano: {
    program: 0,
    zones:
      '26:26 30:30 34:34 38:38 42:42 46:46 50:50 54:54 58:58 62:62 66:66 70:70 74:74 78:78 84:84 90:90 96:94 127:102',
    shape: 'held',
    fades: true,
  },
  ClassicalGuitar: {
    program: 24,
    zones: '40:40 44:44 48:45 53:50 58:55 62:59 67:64 70:69 75:71 83:76 127:84',
    shape: 'held',
    fades: true,
  },
  Guzheng: { program: 107, zones: '60:60 66:66 127:78', shape: 'struck', release: 0.3 },

  Percussion: { program: 'drums', zones: '38:38', shape: 'hit' },
  Metro: { program: 'drums', zones: '80:80 81:81', shape: 'hit' },
  Metro_da: { program: 'drums', zones: '75:75', shape: 'hit' },
  Metro_di: { program: 115, zones: '127:93', shape: 'hit' },
}
