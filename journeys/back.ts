import type { Stage } from './stage.ts'

/** The browser's own button. The app may answer it and stay on its page, for which `goBack` would wait. */
export async function back({ page, context }: Stage) {
  const devtools = await context.newCDPSession(page)
  const { currentIndex, entries } = await devtools.send('Page.getNavigationHistory')
  await devtools.send('Page.navigateToHistoryEntry', { entryId: entries[currentIndex - 1]?.id ?? 0 })
}
