import type { Readers } from '../pieces-store'
import type { Visibility } from '../writing-rules'

export const NOBODY: Readers = { visibility: 'private', published_at: null, shares: [] }

export const sameReaders = (a: Readers, b: Readers): boolean =>
  a.visibility === b.visibility && a.published_at === b.published_at && `${circlesOf(a)}` === `${circlesOf(b)}`

const circlesOf = ({ shares }: Readers) => shares.map(({ circle_id }) => circle_id).sort()

/** What a person is asked before a piece is opened further than they were shown. */
export type Question = { title: string; message: string; leave: string; go: string }

const isRead = ({ visibility, published_at }: Readers) => published_at !== null && visibility !== 'private'

/** Who reads it `now`, and whether that shall change. */
export function questionOf(to: Visibility, now: Readers): Question {
  const message = isRead(now)
    ? to === 'public'
      ? 'Right now only your circles can read it.'
      : 'On another phone you have changed since who can read it.'
    : 'On another phone you have made it private since.'
  const leave = !isRead(now) ? 'Keep it private' : to === 'public' ? 'Keep in circles' : 'Leave it so'
  return to === 'public'
    ? { title: 'Make this public to everyone on Wendlow?', message, leave, go: 'Make public' }
    : { title: 'Share this with your circles?', message, leave, go: 'Share' }
}

/** Whether picking these circles lets somebody in whom another phone has shut out since. Who is picked anew is meant. */
export function reopens(circles: readonly string[], before: Readers, now: Readers): boolean {
  const reads = (readers: Readers, circle: string) => {
    if (!isRead(readers)) return false
    const { visibility, shares } = readers
    return visibility === 'public' || shares.length === 0 || shares.some(({ circle_id }) => circle_id === circle)
  }
  return circles.some((circle) => reads(before, circle) && !reads(now, circle))
}
