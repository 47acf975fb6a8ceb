import { type Answer, ask, failed, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'

export type Authenticator = { id: string; name: string | null }
export type SecondStep = {
  /** Those that were set up to the end. */
  authenticators: Authenticator[]
  /** Left over from a time when nobody typed the code. */
  unfinished: string[]
  /** This sign-in has passed it. */
  passed: boolean
}

const mfa = () => backend.auth.mfa
/** What the sign-in answers, in the form of every other answer. */
const asked = <T>(request: PromiseLike<{ data: T | null; error: { message: string; status?: number } | null }>) =>
  ask(request.then(({ data, error }) => ({ data, error, status: error?.status ?? 200 })) as never as Response<T>)

export async function loadSecondStep(): Promise<Answer<SecondStep>> {
  const [factors, level] = await Promise.all([
    asked(mfa().listFactors()),
    asked(mfa().getAuthenticatorAssuranceLevel()),
  ])
  return mapAnswer(factors, ({ all }) => {
    const totp = all.filter(({ factor_type }) => factor_type === 'totp')
    return {
      authenticators: totp
        .filter(({ status }) => status === 'verified')
        .map(({ id, friendly_name }) => ({ id, name: friendly_name || null })),
      unfinished: totp.filter(({ status }) => status !== 'verified').map(({ id }) => id),
      passed: level.state === 'ready' && level.value.currentLevel === 'aal2',
    }
  })
}

/** A new authenticator, until its first code. Its key is on the screen alone. */
export type Enrolment = { id: string; key: string; uri: string }

/** Only who has signed in within the last day may set it up. */
export const isStale = (answer: Answer<unknown>) =>
  answer.state === 'failed' && answer.code === 'reauthentication_needed'

export async function startSecondStep(): Promise<Answer<Enrolment>> {
  // Asked anew: of the last try only the answer may have been lost, and two can't have one name.
  const known = await loadSecondStep()
  if (known.state !== 'ready') return known
  for (const factorId of known.value.unfinished) {
    const removed = await asked(mfa().unenroll({ factorId }))
    if (removed.state !== 'ready') return removed
  }
  const friendlyName = `Wendlow ${new Date().toISOString().slice(0, 10)}`
  const made = await asked(mfa().enroll({ factorType: 'totp', friendlyName }))
  if (made.state !== 'ready') return made
  const { id, totp } = made.value as { id: string; totp?: { secret: string; uri: string } }
  return totp ? { state: 'ready', value: { id, key: totp.secret, uri: totp.uri } } : failed('refused')
}

/** Six digits of the authenticator, typed with or without a space. */
export async function passSecondStep(factorId: string, typed: string): Promise<Answer<unknown>> {
  const answer = await asked(mfa().challengeAndVerify({ factorId, code: typed.replace(/\s/g, '') }))
  // Whoever is staff may show them more now.
  if (answer.state === 'ready') changed('users')
  return answer
}
