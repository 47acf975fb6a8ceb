import { openPage, type PageEditor } from './page-editor'

type Entry = { page: PageEditor; screens: number }

/**
 * Every day's page has one editor, whoever shows it: two screens, one over the other, or one that was closed during a
 * save and is opened again. A second one would bring old words back.
 */
const open = new Map<string, Entry>()

const keyOf = (userId: string, date: string) => `${userId} ${date}`

export function pageOf(userId: string, date: string): PageEditor {
  const key = keyOf(userId, date)
  const entry = open.get(key) ?? { page: openPage(userId, date), screens: 0 }
  open.set(key, entry)
  return entry.page
}

/** A screen begins to show the page. Gives back what to call when it ends: true when something isn't saved. */
export function showPage(page: PageEditor): () => Promise<boolean> {
  const key = keyOf(page.userId, page.date)
  const entry = open.get(key) ?? { page, screens: 0 }
  open.set(key, entry)
  entry.screens += 1
  if (entry.screens === 1) void page.open()
  return async () => {
    entry.screens -= 1
    if (entry.screens > 0) return false
    const unsaved = page.close()
    forgetOnceIdle(key, entry)
    return unsaved
  }
}

/** Whoever opens the page during its save goes on with the same editor. */
function forgetOnceIdle(key: string, entry: Entry) {
  const look = () => {
    if (entry.page.isBusy()) return
    stop()
    if (entry.screens === 0 && open.get(key) === entry) open.delete(key)
  }
  const stop = entry.page.subscribe(look)
  look()
}
