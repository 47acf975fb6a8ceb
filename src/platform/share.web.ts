import { showDialog } from './dialog'

/** The browser's share sheet where it has one, else the clipboard. */
export async function shareText(message: string, title?: string): Promise<'shared' | 'dismissed'> {
  if (navigator.share) {
    return navigator.share({ text: message, title }).then(
      () => 'shared' as const,
      () => 'dismissed' as const,
    )
  }
  await navigator.clipboard.writeText(message)
  showDialog({ title: 'Copied', message: 'Paste it where you like.' })
  return 'shared'
}
