/** Ids have 10 characters; seeded ones can be read: "album00012". */
export const rowId = (name: string, number: number): string => name + String(number).padStart(10 - name.length, '0')
