import { signChatMedia } from '@/core/files/chat-media'
import { openPage } from '@/platform/browser'
import { openUrl } from '@/platform/links'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'

/** Opens a file that was sent: in whatever the phone has for it, else in the app's own browser. */
export async function openFile(mediaUrl: string | null) {
  tap()
  const url = await signChatMedia(mediaUrl)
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
