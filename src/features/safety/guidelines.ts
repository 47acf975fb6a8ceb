import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'

/** What people agree to before they first share anything. The titles are also offered as reasons of a decision. */
export const GUIDELINES: { title: string; body: string }[] = [
  {
    title: 'Be kind',
    body: 'Answer the way you would want to be answered on a hard day. No insults, threats or bullying.',
  },
  {
    title: 'Keep each other safe',
    body: 'Talk about how you feel, never about ways to hurt yourself. Posts with that kind of detail are held for a check.',
  },
  {
    title: 'Respect privacy',
    body: "Don't share anyone's private details, photos or messages without their yes.",
  },
  { title: 'No selling, no spam', body: 'No ads, links to sell things, or asking people to move to other apps.' },
  {
    title: 'Nothing sexual, nothing involving minors',
    body: 'Sexual content is not allowed anywhere in Wendlow.',
  },
  {
    title: 'We are not a crisis service',
    body: 'People here care, but they are not professionals. If you are in danger, call your local emergency number.',
  },
]

export const TERMS_VERSION = '2026-11-01'

/** Null when it can't be told: then nobody is held up. */
export async function termsAccepted(uid: string): Promise<boolean | null> {
  const row = backend.from('users').select('terms_accepted_at').eq('id', uid).maybeSingle()
  const found = await ask(row)
  if (found.state === 'failed') console.warn('[safety] terms read failed')
  return found.state === 'ready' ? !!found.value?.terms_accepted_at : null
}

export async function acceptTerms(): Promise<boolean> {
  const { state } = await surely('guidelines', () => ask(backend.rpc('accept_terms', { _version: TERMS_VERSION })))
  if (state === 'ready') changed('users')
  return state === 'ready'
}
