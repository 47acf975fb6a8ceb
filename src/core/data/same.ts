/** The server writes instants and times in a form of its own. */
export function isSame(sent: unknown, stored: unknown): boolean {
  if ((sent ?? null) === (stored ?? null)) return true
  if (typeof sent === 'string' && typeof stored === 'string') {
    if (/^\d{4}-\d\d-\d\dT/.test(sent)) return Date.parse(sent) === Date.parse(stored)
    return /^\d\d:\d\d$/.test(sent) && stored === `${sent}:00`
  }
  return typeof sent === 'object' && typeof stored === 'object' && inOrder(sent) === inOrder(stored)
}

const inOrder = (value: unknown) =>
  JSON.stringify(value, (_key, part) =>
    part && typeof part === 'object' && !Array.isArray(part)
      ? Object.fromEntries(Object.entries(part).sort(([a], [b]) => (a < b ? -1 : 1)))
      : part,
  )
