import { midiOf, nameOf } from '../music'
import { NOTES } from './notes'

const GROUPS: Record<string, { groupName: string; digit: string } | undefined> = {
  3: { groupName: '小字组', digit: '' },
  4: { groupName: '小字一组', digit: '1' },
  5: { groupName: '小字二组', digit: '2' },
}

/** Notes with the names by which pupils know them: "#C4" is "#c1". */
export const pitch = NOTES.flatMap((note) => {
  const key = midiOf(note)
  const group = GROUPS[note.pitch]
  if (!group || key < 58 || key > 83) return []
  const musicName = note.sharp + note.tone.toLowerCase() + group.digit
  return { pitch: key, itName: nameOf(note), musicName, groupName: group.groupName }
})
