import { signChatMedia } from '@/core/files/chat-media'
import { fileNameFromUrl } from '@/core/files/file-urls'
import { openPage } from '@/platform/browser'
import { openUrl } from '@/platform/links'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'

/** Opens a file that was sent: in whatever the phone has for it, else in the app's own browser. */
export async function openFile(mediaUrl: string | null) {
  tap()
  const signed = await signChatMedia(mediaUrl)
  const url = signed && withName(signed)
  const opened =
    url !== null &&
    (await openUrl(url)
      .catch(() => openPage(url))
      .then(
        () => true,
        () => false,
      ))
  if (opened) return
  warn()
  toast.show({ text: "Couldn't open this file", ms: 1800 })
}

/** By this the server tells what to save a file as. Somewhere else it means nothing. */
function withName(address: string): string {
  const name = encodeURIComponent(fileNameFromUrl(address))
  return `${address}${address.includes('?') ? '&' : '?'}download=${name}`
}
