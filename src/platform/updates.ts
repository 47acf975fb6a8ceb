import { checkForUpdateAsync, fetchUpdateAsync, isEnabled, reloadAsync, useUpdates } from 'expo-updates'

/** Whether this build takes updates over the air. */
export const updatesEnabled = isEnabled

/** Looks for an update and downloads it. */
export async function fetchUpdate(): Promise<void> {
  const { isAvailable } = await checkForUpdateAsync()
  if (isAvailable) await fetchUpdateAsync()
}

/** Whether a downloaded update waits to be applied. */
export const useUpdatePending = (): boolean => useUpdates().isUpdatePending

/** Restarts the app into the update. */
export const applyUpdate = (): Promise<void> => reloadAsync()

/** A phone has all of the app's code. */
export const renew = async (): Promise<void> => {}
