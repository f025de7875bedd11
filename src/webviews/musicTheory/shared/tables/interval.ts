import { placesOf } from './qualities'

/**
 * A paper has as many questions of each group. With one group a name each would come once, and the last answers could be
 * counted out.
 */
const GROUPS = {
  纯: ['纯一', '纯四', '纯五', '纯八'],
  二: ['小二', '大二'],
  三: ['小三', '大三'],
  三全音: ['增四', '减五'],
  六: ['小六', '大六'],
  七: ['小七', '大七'],
}

export const interval = Object.entries(GROUPS).flatMap(([group, names]) =>
  names.flatMap((name) => placesOf(name, name, group)),
)
