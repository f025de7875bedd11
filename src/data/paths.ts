/** What follows the last "/" of a path or an address. */
export const lastPart = (path: string) => path.slice(path.lastIndexOf('/') + 1)
