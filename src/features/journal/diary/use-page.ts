import { useOne } from '@/core/data/long-words/use-one'
import { toast } from '@/ui/motion/toast'
import { pageOf, showPage } from './open-pages'
import type { PageEditor } from './page-editor'
import type { PageState } from './page-state'

/** However a page is left, nobody takes it for saved when it isn't. */
function tellUnsaved(page: PageEditor) {
  if (page.isBusy() || page.state().queued) return
  toast.show({ text: 'Not saved yet. Your page is kept on this phone.' })
}

/** The page for as long as the screen stands. Its component is keyed by person and day. */
export function usePage(userId: string, date: string): { page: PageEditor; state: PageState } {
  const [page, state] = useOne<PageState, PageEditor>(() => pageOf(userId, date), showPage, tellUnsaved)
  return { page, state }
}
