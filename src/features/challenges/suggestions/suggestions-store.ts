import { type Answer, ask, type Failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { oneAtATime } from '@/core/data/one-at-a-time'
import { hasPath } from '@/core/paths'
import { joinCohort, loadOpenVisions, loadSuggestedCohorts } from '@/features/cohorts/cohorts'
import { readPlans } from '@/features/plan-rows/plans-store'
import { store } from '@/platform/store'
import { loadOpenCircleChallenges } from '../challenge-store'
import { type Suggestion, suggestionsFrom } from './suggestion-rules'

const SHOWN = 3
const MOST_PUT_AWAY = 200

const putAwayKey = (uid: string) => `wendlow:growth:fyc-dismissed:${uid}`

/** What somebody who wants suggestions may like; nothing for anybody else. What they put away stays away. */
export async function loadSuggestions(uid: string, today: string): Promise<Answer<Suggestion[]>> {
  const wants = await ask(backend.from('users').select('match_opt_in').eq('id', uid).maybeSingle())
  if (wants.state !== 'ready') return wants
  if (wants.value?.match_opt_in !== true) return { state: 'ready', value: [] }

  const [cohorts, challenges, visions, plans, putAway] = await Promise.all([
    loadSuggestedCohorts(),
    loadOpenCircleChallenges(uid, today),
    loadOpenVisions(),
    readPlans(uid).catch(() => null),
    readPutAway(uid),
  ])
  const sources = [cohorts, challenges, visions].filter(({ state }) => state !== 'missing')
  if (sources.length === 0) return { state: 'missing' }
  if (sources.every(({ state }) => state === 'failed')) return sources[0] as Failed
  const planTypes = (plans ?? []).filter(({ completedAt }) => !completedAt).map(({ type }) => type)
  const all = suggestionsFrom(
    {
      cohorts: cohorts.state === 'ready' ? cohorts.value : [],
      challenges: challenges.state === 'ready' ? challenges.value : [],
      visions: visions.state === 'ready' ? visions.value : [],
    },
    planTypes,
    today,
  )
  const value = all.filter(({ key, href }) => !putAway.includes(key) && hasPath(href)).slice(0, SHOWN)
  return { state: 'ready', value }
}

/** Joins a cohort and answers its circle. Without a message the server has no cohorts. */
export async function joinSuggested(
  uid: string,
  planId: string,
): Promise<{ ok: true; circleId: string } | { ok: false; message: string | null }> {
  const joined = await joinCohort(planId)
  if (!joined.ok) return joined
  const circleId = joined.value
  const found = await ask(
    backend.from('circle_members').select('circle_id').match({ circle_id: circleId, user_id: uid }).limit(1),
  )
  if (found.state !== 'ready') {
    return { ok: false, message: "Couldn't check that you joined. Pull down to refresh your circles." }
  }
  if (found.value.length === 0) return { ok: false, message: "Couldn't join. Check your connection and try again." }
  return { ok: true, circleId }
}

async function readPutAway(uid: string): Promise<string[]> {
  try {
    const stored: unknown = JSON.parse((await store.get(putAwayKey(uid))) ?? '[]')
    return Array.isArray(stored) ? stored.filter((key): key is string => typeof key === 'string') : []
  } catch {
    return []
  }
}

const inTurn = oneAtATime()

/** Never suggests this again on this phone. False: it couldn't be kept. */
export const putAway = (uid: string, key: string): Promise<boolean> =>
  inTurn(async () => {
    const keys = new Set([...(await readPutAway(uid)), key])
    await store.set(putAwayKey(uid), JSON.stringify([...keys].slice(-MOST_PUT_AWAY)))
    return true
  }).catch(() => false)
