import { useSyncExternalStore } from 'react'
import { useVisit } from '@/core/use-visit'
import { openPage } from '@/platform/browser'
import { openUrl } from '@/platform/links'
import { tap, warn } from '@/ui/haptics'
import { toast } from '@/ui/motion/toast'

/** Has a file's address signed; null where it can't be had. */
type Sign = () => Promise<string | null>

/** By where it is stored, what was pressed and has no address yet. */
let opening: ReadonlyMap<string, object> = new Map()
const listeners = new Set<() => void>()

function put(next: typeof opening) {
  opening = next
  for (const listener of listeners) listener()
}

const subscribe = (listener: () => void) => {
  listeners.add(listener)
  return () => void listeners.delete(listener)
}

/** Whether a file is about to open. */
export const useIsOpening = (path: string | null): boolean =>
  useSyncExternalStore(subscribe, () => path !== null && opening.has(path))

let chatsInView = 0
function visit() {
  chatsInView += 1
  return () => {
    chatsInView -= 1
    put(new Map())
  }
}

/** For the screen of a chat: what hasn't opened by the time it is left doesn't open over another one. */
export const useOpensFiles = () => useVisit(visit)

/** Opens a file that was sent: in whatever the phone has for it, else in the app's own browser. It is saved by this name. */
export const openFile = (path: string, sign: Sign, name: string) =>
  open(path, sign, 'file', (signed) => {
    const url = withName(signed, name)
    return openUrl(url).catch(() => openPage(url))
  })

/** Shows a photo in the app's own browser. */
export const openPhoto = (path: string, sign: Sign) => open(path, sign, 'photo', openPage)

async function open(path: string, sign: Sign, what: 'file' | 'photo', show: (url: string) => Promise<void>) {
  // A tap counts a moment late where a second one would mean something else.
  if (chatsInView === 0 || opening.has(path)) return
  tap()
  const pressed = {}
  put(new Map(opening).set(path, pressed))
  const url = await sign().catch(() => null)
  // Its chat was left, and it may have been pressed anew since.
  if (opening.get(path) !== pressed) return
  put(new Map([...opening].filter(([other]) => other !== path)))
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
