import { openPage } from '@/platform/browser'
import { openUrl } from '@/platform/links'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'

/** Has a file's address signed; null where it can't be had. */
type Sign = () => Promise<string | null>

/** Opens a file that was sent: in whatever the phone has for it, else in the app's own browser. It is saved by this name. */
export const openFile = (sign: Sign, name: string) =>
  open(sign, 'file', (signed) => {
    const url = withName(signed, name)
    return openUrl(url).catch(() => openPage(url))
  })

/** Shows a photo in the app's own browser. */
export const openPhoto = (sign: Sign) => open(sign, 'photo', openPage)

async function open(sign: Sign, what: 'file' | 'photo', show: (url: string) => Promise<void>) {
  tap()
  const url = await sign()
  const opened =
    url !== null &&
    (await show(url).then(
      () => true,
      () => false,
    ))
  if (opened) return
  warn()
  toast.show({ text: `Couldn't open this ${what}`, ms: 1800 })
}

/** By this the server tells what to save a file as. Somewhere else it means nothing. */
const withName = (address: string, name: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}download=${encodeURIComponent(name)}`
