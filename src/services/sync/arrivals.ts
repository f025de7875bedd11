import { ref } from 'vue'

/** Goes up when practice has come to this phone's tables. Pages hear it by `useArrivals`. */
export const arrivals = ref(0)
export const tellArrival = () => void arrivals.value++

/**
 * Whether the signed-in user's practice has come from the server since the sign-in. As long as it hasn't, an empty list
 * doesn't mean that there is nothing.
 */
export const ownPractice = ref<'here' | 'coming' | 'missing'>('here')
