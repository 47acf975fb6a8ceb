import { useEffect, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { toast } from '@/ui/motion/toast'
import { openPage, type PageEditor, type PageState } from './page-editor'

/**
 * A day's page can be open on two screens, one over the other: both write the same page, or the lower one would bring
 * old words back.
 */
const open = new Map<string, { page: PageEditor; screens: number }>()

function enter(key: string, page: PageEditor): () => void {
  const entry = open.get(key) ?? { page, screens: 0 }
  open.set(key, entry)
  entry.screens += 1
  if (entry.screens === 1) void page.open()
  const stop = onAppState((state) => state === 'background' && void page.keepDraft())
  return () => {
    stop()
    entry.screens -= 1
    if (entry.screens > 0) return
    open.delete(key)
    void leave(page)
  }
}

/** However a page is left, nobody takes it for saved when it isn't. */
async function leave(page: PageEditor) {
  const unsaved = await page.close()
  const { saving, queued } = page.state()
  if (unsaved && !saving && !queued) toast.show({ text: 'Not saved yet. Your page is kept on this phone.' })
}

/** The page for as long as the screen stands. Its component is keyed by person and day. */
export function usePage(userId: string, date: string): { page: PageEditor; state: PageState } {
  const key = `${userId} ${date}`
  const [page] = useState(() => open.get(key)?.page ?? openPage(userId, date))
  useEffect(() => enter(key, page), [key, page])
  return { page, state: useSyncExternalStore(page.subscribe, page.state, page.state) }
}
