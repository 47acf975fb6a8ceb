/** A page is new whenever it is loaded. */
export const updatesEnabled = false
export const fetchUpdate = async (): Promise<void> => {}
export const useUpdatePending = (): boolean => false
export const applyUpdate = async (): Promise<void> => location.reload()

const ENTRY = /\/entry-[0-9a-f]+\.js/

/** Loads the page anew where the server has a newer one: what this one still needs may be gone there. */
export async function renew(): Promise<void> {
  const page = await fetch('/', { cache: 'no-store' }).then(
    (answer) => answer.text(),
    () => '',
  )
  const [newest] = ENTRY.exec(page) ?? []
  if (newest && !document.querySelector(`script[src*="${newest}"]`)) location.reload()
}
