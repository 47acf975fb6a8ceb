import type { PostgrestSingleResponse } from '@supabase/supabase-js'
import { isOffline, saysOffline } from './copies'
import { type Failure, isMissing } from './missing'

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
   * there already. newer: other words stand there than those that the person has seen. gone: no such row, or none that this
   * person may change. refused: anything else.
   */
  why: 'offline' | 'taken' | 'newer' | 'gone' | 'refused'
  /** The server's words, for telling its refusals apart. Never shown: `failureWords` says what a person reads. */
  message: string
  /** The server's error code, "23505"; empty where no answer came. */
  code: string
}

export const failed = (why: Failed['why'], message = '', code = ''): Failed => ({ state: 'failed', why, message, code })

const ALREADY_THERE = '23505'

/**
 * The server says that this isn't for the person, or no longer: they may have been removed since the page was opened, or what they
 * chose there has gone.
 */
export const isShutOut = (answer: Answer<unknown>): boolean =>
  answer.state === 'failed' && (answer.why === 'gone' || answer.code === '42501' || answer.code === '23503')

/** A request of the backend's client, sent when it is waited for. */
export type Response<T> = PromiseLike<PostgrestSingleResponse<T>>

/**
 * Sends a request and says in one form what came of it; never throws. `lacks` tells what counts as missing, where that is
 * something else than usual.
 */
export async function ask<T>(request: Response<T>, lacks: (error: Failure) => boolean = isMissing): Promise<Answer<T>> {
  try {
    const answer = await request
    const { data, error } = answer
    if (!error) return { state: 'ready', value: data }
    if (isOffline(answer)) return failed('offline', error.message)
    if (lacks(error)) return { state: 'missing' }
    return failed(error.code === ALREADY_THERE ? 'taken' : 'refused', error.message, error.code ?? '')
  } catch (problem) {
    const message = problem instanceof Error ? problem.message : String(problem)
    return failed(saysOffline(message) ? 'offline' : 'refused', message)
  }
}

/** An answer with its value in another form. One without a value stays as it is. */
export const mapAnswer = <A, B>(answer: Answer<A>, to: (value: A) => B): Answer<B> =>
  answer.state === 'ready' ? { state: 'ready', value: to(answer.value) } : answer

type ValueOf<Shown> = Extract<Shown, { state: 'ready' }> extends { value: infer Value } ? Value : never

/** What is shown of an answer, with its value changed. Everything else that stands beside it stays. */
export const withValue = <Shown extends { state: string }>(
  shown: Shown,
  update: (value: ValueOf<Shown>) => ValueOf<Shown>,
): Shown =>
  shown.state === 'ready' && 'value' in shown ? { ...shown, value: update(shown.value as ValueOf<Shown>) } : shown
