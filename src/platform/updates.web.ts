/** A page is new whenever it is loaded. */
export const updatesEnabled = false
export const fetchUpdate = async (): Promise<void> => {}
export const useUpdatePending = (): boolean => false
export const applyUpdate = async (): Promise<void> => location.reload()
