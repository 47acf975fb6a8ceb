import { isInFront } from '@/platform/app-state'

const EVERY_MS = 2000

/** What one look at a chat is told: whether it is the time to ask for its messages, whatever else was seen. */
type Look = (isDue: boolean) => Promise<unknown>

/**
 * Looks at a chat every two seconds for as long as the app is in front, and at its messages every other time. A look that
 * takes longer is waited for. Answers how to stop.
 */
export function keepLooking(look: Look): () => void {
  let timer: ReturnType<typeof setTimeout> | undefined
  let looks = 0
  let stopped = false
  const next = async () => {
    const began = Date.now()
    if (isInFront()) {
      looks += 1
      await look(looks % 2 === 0).catch(() => {})
    }
    if (!stopped) timer = setTimeout(next, Math.max(0, began + EVERY_MS - Date.now()))
  }
  void next()
  return () => {
    stopped = true
    clearTimeout(timer)
  }
}
