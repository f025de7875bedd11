/** For rows that are soft-deleted: one without `status` is live. */
export const live = { status: { $ne: 'delete' } } as const
