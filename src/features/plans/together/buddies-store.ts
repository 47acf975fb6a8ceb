import { type Answer, ask, failed, mapAnswer, type Response } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { type Failure, noteOnce } from '@/core/data/missing'
import { isMissingSchema } from '@/core/data/missing-growth'
import { loadPeople } from '@/core/data/people'
import { saved } from '@/features/circles/saved'
import { asInviteWord, type BuddyView, inviteMessage, parseBuddyView, type QuietPlan } from './buddy-rules'

export type Buddy = {
  id: string
  name: string
  avatarUrl: string | null
  avatarMark?: string | null
  /** Asked, and not answered yet. */
  isPending: boolean
}

/** A plan of somebody else's on which the person is a buddy, or is asked to be. */
export type BuddyPlan = {
  planId: string
  title: string
  ownerId: string
  ownerName: string
  ownerAvatar: string | null
  ownerMark?: string | null
  isPending: boolean
}

export type BuddyCandidate = Omit<Buddy, 'isPending'> & { isFriend: boolean }

const MISSING = ['42883', 'PGRST200', 'PGRST202']
const isMissing = (error: Failure) => isMissingSchema(error) || MISSING.includes(error?.code ?? '')

async function askBuddies<T>(request: Response<T>): Promise<Answer<T>> {
  const answer = await ask(request, isMissing)
  if (answer.state === 'missing') {
    noteOnce('plan_buddies', '[growth] plan buddies are not in the database yet, they stay hidden')
  }
  return answer
}

/** Whom a plan's leaders have asked, the first one first. */
export async function loadPlanBuddies(planId: string): Promise<Answer<Buddy[]>> {
  const asked = await askBuddies(
    backend
      .from('plan_buddy_invites')
      .select('buddy_id, status, created_at')
      .eq('plan_id', planId)
      .in('status', ['pending', 'accepted'])
      .order('created_at')
      .order('buddy_id'),
  )
  if (asked.state !== 'ready') return asked
  const people = await loadPeople(asked.value.map(({ buddy_id }) => buddy_id))
  if (!people) return failed('refused')
  const value = asked.value.map(({ buddy_id: id, status }) => {
    const person = people.get(id)
    return {
      id,
      name: person?.display_name || person?.username || 'Someone',
      avatarUrl: person?.avatar_url ?? null,
      avatarMark: person?.avatar_mark,
      isPending: status !== 'accepted',
    }
  })
  return { state: 'ready', value }
}

/** Whom the person may ask: pen friends and people in their circles, by name. */
export async function loadBuddyCandidates(): Promise<Answer<BuddyCandidate[]>> {
  const found = await askBuddies(backend.rpc('plan_buddy_candidates'))
  if (found.state !== 'ready') return found
  const value = found.value.map((row) => ({
    id: row.id,
    name: row.name || 'Someone',
    avatarUrl: row.avatar_url,
    avatarMark: row.avatar_mark,
    isFriend: row.is_friend,
  }))
  return { state: 'ready', value: value.sort((a, b) => a.name.localeCompare(b.name)) }
}

/** Asks somebody, and says what came of it. */
export async function inviteBuddy(
  planId: string,
  person: { id: string; name: string },
): Promise<{ isAsked: boolean; message: string }> {
  let sent = 0
  const answer = await surely(`buddies ${planId}`, () => {
    sent += 1
    return askBuddies(backend.rpc('invite_plan_buddy', { _plan: planId, _buddy: person.id }))
  })
  const said = answer.state === 'ready' ? asInviteWord(answer.value) : 'failed'
  // Who is there already when it is sent once more was asked the first time.
  const word = said === 'already' && sent > 1 ? 'invited' : said
  // "already" may be the first try, whose answer got lost.
  if (word !== 'failed') changed('plan_buddy_invites')
  const outcome = saved(answer, inviteMessage(word, person.name))
  return { isAsked: word === 'invited', message: outcome.ok ? inviteMessage(word, person.name) : outcome.message }
}

export type InviteAnswer = 'accepted' | 'declined' | 'not_found' | 'failed'

export async function answerInvite(planId: string, accept: boolean): Promise<InviteAnswer> {
  const answer = await surely(`buddies ${planId}`, () =>
    askBuddies(backend.rpc('answer_plan_buddy', { _plan: planId, _accept: accept })),
  )
  const word = answer.state === 'ready' ? answer.value : null
  if (word !== 'accepted' && word !== 'declined' && word !== 'not_found') return 'failed'
  changed('plan_buddy_invites')
  return word
}

/** A plan's leaders end it or take an ask back; a buddy steps back under their own id. */
export async function removeBuddy(planId: string, personId: string): Promise<boolean> {
  const answer = await surely(`buddies ${planId}`, () =>
    askBuddies(backend.rpc('remove_plan_buddy', { _plan: planId, _buddy: personId })),
  )
  const isDone = answer.state === 'ready' && answer.value === true
  if (isDone) changed('plan_buddy_invites')
  return isDone
}

export async function loadMyBuddyPlans(): Promise<Answer<BuddyPlan[]>> {
  const plans = await askBuddies(backend.rpc('my_buddy_plans'))
  if (plans.state !== 'ready') return plans
  const value = plans.value.map((row) => ({
    planId: row.plan_id,
    title: row.title,
    ownerId: row.owner_id,
    ownerName: row.owner_name || 'Your friend',
    ownerAvatar: row.owner_avatar,
    ownerMark: row.owner_mark,
    isPending: row.status !== 'accepted',
  }))
  return { state: 'ready', value }
}

/** What a buddy sees of a plan; null when there is nothing for this person to see. */
export async function loadBuddyView(planId: string): Promise<Answer<BuddyView | null>> {
  const view = await askBuddies(backend.rpc('buddy_plan_view', { _plan: planId }))
  return mapAnswer(view, parseBuddyView)
}

/** The plans on which the person is a buddy and that have gone quiet, the longest first. */
export async function loadQuietPlans(): Promise<Answer<QuietPlan[]>> {
  const plans = await askBuddies(backend.rpc('buddy_quiet_plans'))
  if (plans.state !== 'ready') return plans
  const value = plans.value.map((row) => ({
    planId: row.plan_id,
    title: row.title,
    ownerId: row.owner_id,
    ownerName: row.owner_name || 'Your friend',
  }))
  return { state: 'ready', value }
}
