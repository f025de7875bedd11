// without types of its own
declare module 'des.js' {
  interface Cipher {
    update(bytes: Uint8Array): number[]
    final(): number[]
  }
  type Options = { type: 'decrypt'; key: Uint8Array; iv: Uint8Array }
  export const DES: unique symbol
  export const CBC: { instantiate(cipher: typeof DES): { create(options: Options): Cipher } }
}
