import { bump, tap } from '@/ui/haptics'
import { go } from '@/ui/screen-kit'

export const thingPath = (id: string): string => `/library/${id}`

/** What a tap on something of the library does nearly everywhere. */
export function openThing(id: string) {
  tap()
  go(thingPath(id))
}

/** What a long press on its cover does: `onHold` opens its sheet. */
export const held = (onHold: (id: string) => void, id: string) => () => {
  bump()
  onHold(id)
}
