import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { isOffline, saysOffline } from './copies'
import type { Failure } from './missing'

/** What asking the backend came to, the same for reads and writes. */
export type Answer<T> =
  | { state: 'ready'; value: T }
  /** The server doesn't have the feature yet, and it hides. */
  | { state: 'missing' }
  | Failed

export type Failed = {
  state: 'failed'
  /**
   * offline: no answer came, so a write may have arrived all the same. taken: something that must be the only one is
   * there already. gone: no such row, or none that this person may change. refused: anything else.
   */
  why: 'offline' | 'taken' | 'gone' | 'refused'
  /** The server's words, for telling its refusals apart. Never shown. */
  message: string
}

export const failed = (why: Failed['why'], message = ''): Failed => ({ state: 'failed', why, message })

const ALREADY_THERE = '23505'

/** A request of the backend's client, sent when it is waited for. */
export type Response<T> = PromiseLike<PostgrestSingleResponse<T>>

/**
 * Sends a request and says in one form what came of it; never throws. Each family of features has its own test of what
 * counts as missing (`missing-day.ts` and its like). Without one everything that fails has failed.
 */
export async function ask<T>(request: Response<T>, isMissing?: (error: Failure) => boolean): Promise<Answer<T>> {
  try {
    const answer = await request
    const { data, error } = answer
    if (!error) return { state: 'ready', value: data }
    if (isOffline(answer)) return failed('offline', error.message)
    if (isMissing?.(error)) return { state: 'missing' }
    return failed(error.code === ALREADY_THERE ? 'taken' : 'refused', error.message)
  } catch (problem) {
    const message = problem instanceof Error ? problem.message : String(problem)
    return failed(saysOffline(message) ? 'offline' : 'refused', message)
  }
}
