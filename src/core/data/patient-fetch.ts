import { awaited } from './at-rest'
import { readClock } from './server-clock'

const ANSWER_MS = 30_000
const WORK_MS = 300_000

let cutOff = false
let cuts = 0

/** Whether the last request found no network. Many a load says only that it failed. */
export const isCutOff = () => cutOff
/** How many requests have found none so far. */
export const cutsSoFar = () => cuts

/**
 * Requests as the platform makes them, but none waits for ever: a phone that changes networks may leave one without an
 * answer, or with half of one, and everything behind it would wait too. The error's words count as being offline.
 */
export const patientFetch: typeof fetch = async (input, init) => {
  const url = input instanceof Request ? input.url : String(input)
  const stop = new AbortController()
  const byCaller = () => stop.abort()
  if (init?.signal?.aborted) byCaller()
  init?.signal?.addEventListener('abort', byCaller, { once: true })
  let late = false
  const timer = setTimeout(
    () => {
      late = true
      stop.abort()
    },
    // Files and functions may take their time.
    /\/(storage|functions)\/v1\//.test(url) ? WORK_MS : ANSWER_MS,
  )
  try {
    const answer = await awaited(wholeAnswer(input, { ...init, signal: stop.signal }))
    cutOff = false
    return answer
  } catch (error) {
    if (late || !stop.signal.aborted) {
      cutOff = true
      cuts += 1
    }
    throw late ? new Error('The request timed out') : error
  } finally {
    clearTimeout(timer)
  }
}

/** An answer's head may come long before the rest, or without it. Everything that the app asks the backend for is text. */
async function wholeAnswer(input: RequestInfo | URL, init: RequestInit): Promise<Response> {
  const answer = await fetch(input, init)
  readClock(answer)
  const { status, statusText, headers } = answer
  const text = await answer.text()
  return new Response(text || null, { status, statusText, headers })
}
