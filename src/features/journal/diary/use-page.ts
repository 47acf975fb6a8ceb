import { useEffect, useState, useSyncExternalStore } from 'react'
import { onAppState } from '@/platform/app-state'
import { toast } from '@/ui/motion/toast'
import { pageOf, showPage } from './open-pages'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

/** However a page is left, nobody takes it for saved when it isn't. */
async function leave(page: PageEditor, close: () => Promise<boolean>) {
  const unsaved = await close()
  if (unsaved && !page.isBusy() && !page.state().queued) {
    toast.show({ text: 'Not saved yet. Your page is kept on this phone.' })
  }
}

/** The page for as long as the screen stands. Its component is keyed by person and day. */
export function usePage(userId: string, date: string): { page: PageEditor; state: PageState } {
  const [page] = useState(() => pageOf(userId, date))
  useEffect(() => {
    const close = showPage(page)
    const stop = onAppState((state) => state === 'background' && void page.keepDraft())
    return () => {
      stop()
      void leave(page, close)
    }
  }, [page])
  return { page, state: useSyncExternalStore(page.subscribe, page.state, page.state) }
}
