import { type Href, router, useNavigation, useRoute } from 'expo-router'
import { useCallback } from 'react'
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

/** Goes to a tab, past all that lies above the tabs: opened like a page they would lie there twice. */
export function goToTab(path: string) {
  endTaps()
  router.dismissTo(path as Href)
}

/** Leads to the screen that asks, past those that lie above it. */
export function useComeBack(): () => void {
  const navigation = useNavigation()
  const { key } = useRoute()
  return useCallback(() => {
    const routes = navigation.getState()?.routes ?? []
    const above = routes.length - 1 - routes.findIndex((route) => route.key === key)
    if (above <= 0 || above === routes.length) return
    endTaps()
    router.dismiss(above)
  }, [navigation, key])
}
