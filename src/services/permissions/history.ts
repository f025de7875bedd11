import { storage } from '@/phone'

export type Permission = 'RECORD_AUDIO' | 'CAMERA'

/** How the last check with an explanation ended. Android's prompt alone doesn't tell that it will never show again. */
export type Outcome = 'has-allowed' | 'has-denied' | 'has-denied-always' | 'has-allowed-ui-dialog'

const history = () => storage.get('PERMISSION_ACTION_HISTORY')

export const getPermissionAction = (permission: Permission) => (history()?.[permission] ?? '') as Outcome | ''

export const setPermissionAction = (permission: Permission, outcome: Outcome) =>
  storage.set('PERMISSION_ACTION_HISTORY', { ...history(), [permission]: outcome })
