import { hasPath } from '@/core/paths'
import { tap } from '@/ui/haptics'
import { go } from '@/ui/screen/navigation'

/** What a press does that leads to a path: nothing where there is no such screen. */
export const opening = (href: string): (() => void) | undefined =>
  hasPath(href)
    ? () => {
        tap()
        go(href)
      }
    : undefined
