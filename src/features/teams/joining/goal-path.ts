import { hasPath } from '@/core/paths'
import { go } from '@/ui/screen-kit'

/** A goal's page. It can show the title before it has loaded the rest. */
export const goalPath = (id: string, title?: string): string =>
  `/team/${id}${title ? `?title=${encodeURIComponent(title)}` : ''}`

export function openGoal(id: string, title?: string) {
  const path = goalPath(id, title)
  if (hasPath(path)) go(path)
}
