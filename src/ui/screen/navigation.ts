import { type Href, router } from 'expo-router'
import { hasPath } from '@/core/paths'
import { endTaps } from '@/ui/double-taps'

/** Opens a path on top of the current screen. */
export function go(href: string | Href) {
  endTaps()
  router.push(href as Href)
}

/** Goes back, or to the feature's home where there is nothing to go back to. */
export function goBack(fallback = '/routine') {
  endTaps()
  if (router.canGoBack()) router.back()
  else router.replace((hasPath(fallback) ? fallback : '/') as Href)
}

/** Goes back to the tab from which one came, past the pages of something that is no longer one's own. */
export function goBackToTab(fallback: string) {
  if (router.canDismiss()) router.dismissAll()
  else goBack(fallback)
}
