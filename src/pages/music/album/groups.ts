/** Scores by their group, in the order in which the groups first appear; those under "" belong to none. */
export function groupsOf<T extends { gategory4?: string }>(scores: T[]): Map<string, T[]> {
  const groups = new Map<string, T[]>()
  for (const score of scores) {
    const name = score.gategory4 ?? ''
    groups.set(name, [...(groups.get(name) ?? []), score])
  }
  return groups
}
