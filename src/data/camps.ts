/** The app's own camp. `campNo` is a number in the table; here it is the text that users type. */
export const OFFICIAL_CAMP = { objectId: 'cb46765657', campNo: '3025259', name: 'Vexa陪练训练营' }

/** Its teachers review the check-in activity. It is left out of roles and camp lists. */
export const ACTIVITY_REVIEW_CAMP = { objectId: (import.meta.env?.VITE_REVIEW_CAMP ?? 'reviewcamp') as string }
