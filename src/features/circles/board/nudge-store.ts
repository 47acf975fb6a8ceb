import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { optionalFeature } from '../optional-feature'
import { type Saved, saved } from '../saved'

const nudges = optionalFeature('circle nudges')

/** Whom somebody nudged on a day, in any circle: one kind word a day and person. */
export async function loadMyNudges(uid: string, day: string): Promise<Answer<Set<string>>> {
  const rows = backend.from('circle_nudges').select('to_user').match({ from_user: uid, local_date: day })
  const found = await nudges(rows)
  return mapAnswer(found, (value) => new Set(value.map(({ to_user }) => to_user)))
}

/** "had_one": somebody else was kind to them today. "done": they have ticked the habit since the page was loaded. */
export type NudgeOutcome = 'sent' | 'already' | 'away' | 'done' | 'had_one'

const NOT_SENT = "That nudge didn't send. Check your connection and try again."

export async function nudgeMember(
  uid: string,
  circleId: string,
  memberId: string,
  today: string,
): Promise<{ ok: true; outcome: NudgeOutcome } | Exclude<Saved, { ok: true }>> {
  const args = { _circle: circleId, _member: memberId, _today: today }
  const answer = await surely(`nudge ${memberId}`, () => ask(backend.rpc('nudge_member', args)))
  const outcome = saved(answer, NOT_SENT)
  if (!outcome.ok) return outcome
  const word = answer.state === 'ready' ? answer.value : null
  if (word === 'away' || word === 'done' || word === 'had_one') return { ok: true, outcome: word }
  const mine = await loadMyNudges(uid, today)
  const isKnown = mine.state === 'ready' && mine.value.has(memberId)
  return isKnown && (word === 'sent' || word === 'already')
    ? { ok: true, outcome: word }
    : { ok: false, message: NOT_SENT }
}
