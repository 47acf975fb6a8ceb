import type { ServerResponse } from 'node:http'

/** In bytes, of one caller: two videos that are being watched, and what is looked at beside them. */
const MOST = 128 * 1024 * 1024
/** What is smaller finds room for longer. */
const SMALL = 1024 * 1024

const unread = new Map<string, number>()

/**
 * An answer stays in this process until it is read. False where so much of the caller's is waiting already that another
 * one could take the memory from everybody.
 */
export function mayWait(response: ServerResponse, caller: string, bytes: number): boolean {
  const before = unread.get(caller) ?? 0
  if (before > (bytes < SMALL ? 2 * MOST : MOST)) return false
  unread.set(caller, before + bytes)
  response.once('close', () => {
    const left = (unread.get(caller) ?? 0) - bytes
    if (left > 0) unread.set(caller, left)
    else unread.delete(caller)
  })
  return true
}
