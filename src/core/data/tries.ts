/** So long a press after a failure means the same thing. */
export const SAME_TRY_MS = 600_000

export type IdFor = (part: string) => string
export type TryIds = { begin: (action: string, nowMs: number) => IdFor; done: (action: string) => void }

/**
 * Ids that stay the same while an action is tried again: a repeated tap re-sends the same rows instead of writing new
 * ones. They end when the action is done, or ten minutes after its first try.
 */
export function makeTries(newId: () => string): TryIds {
  const tries = new Map<string, { at: number; ids: Map<string, string> }>()
  return {
    begin(action, nowMs) {
      const known = tries.get(action)
      const current = known && nowMs - known.at <= SAME_TRY_MS ? known : { at: nowMs, ids: new Map<string, string>() }
      tries.set(action, current)
      return (part) => {
        const id = current.ids.get(part) ?? newId()
        current.ids.set(part, id)
        return id
      }
    },
    done: (action) => void tries.delete(action),
  }
}
