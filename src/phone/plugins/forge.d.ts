// without types of their own
declare module 'node-forge/lib/des'
declare module 'node-forge/lib/forge' {
  import type forge from 'node-forge'
  const parts: Pick<typeof forge, 'cipher' | 'util'>
  export default parts
}
