import { showDialog } from './dialog'

/** The person has closed the sheet, or it stands open already. */
const ENDED = ['AbortError', 'InvalidStateError']

/**
 * The browser's share sheet where it has one, else the clipboard. Some pages have neither, or the browser refuses: then the words
 * are shown, to be copied by hand.
 */
export async function shareText(message: string, title?: string): Promise<'shared' | 'dismissed'> {
  try {
    await navigator.share({ text: message, title })
    return 'shared'
  } catch (error) {
    if (error instanceof DOMException && ENDED.includes(error.name)) return 'dismissed'
  }
  try {
    await navigator.clipboard.writeText(message)
    showDialog({ title: 'Copied', message: 'Paste it where you like.' })
  } catch {
    showDialog({ title: 'Copy this text', message })
    // Marked already: one press copies it.
    const words = document.querySelector('.system-dialog:last-of-type p')
    if (words) getSelection()?.selectAllChildren(words)
  }
  return 'shared'
}
