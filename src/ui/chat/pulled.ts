/** Points to the right at which letting go answers a message. */
export const REPLIES_AT = 52

/** How far a message follows the finger: beyond the point where letting go answers it, it pulls back. */
export function pulled(by: number): number {
  'worklet'
  const right = Math.max(0, by)
  return right <= REPLIES_AT ? right : REPLIES_AT + (right - REPLIES_AT) * 0.22
}
