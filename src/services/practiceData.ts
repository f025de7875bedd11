/** The practice data on the phone, for pages. */
export * from '@/practice'
