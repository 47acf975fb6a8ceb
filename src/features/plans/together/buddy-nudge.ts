import { backend } from '@/core/data/backend'
import { isoDay } from '@/core/days'
import { hasPath } from '@/core/paths'
import { listCheckins } from '@/features/moods/checkin-store'
import { moodValence } from '@/features/moods/mood-rules'
import { layNudges, type NudgeWish } from '@/features/notifications/nudges'
import { noticePermission } from '@/platform/notifications'
import { store } from '@/platform/store'
import { loadQuietPlans } from './buddies-store'
import { nudgeTime, quietNudge } from './buddy-rules'

const laidKey = (uid: string) => `wendlow:buddy-nudge:day:${uid}`

/**
 * Once a day at most, suggests a word to whoever's plan has gone quiet. Until it comes it follows what happens: a plan that
 * goes on, or a heavy day of one's own, takes it back.
 */
export async function syncBuddyNudge(uid: string, now = new Date()): Promise<void> {
  const today = isoDay(now)
  const laid = await layNudges('buddy', async () => {
    if (!uid || !(await noticePermission()).granted) return []
    const at = nudgeTime(now)
    const wasLaid = (await store.get(laidKey(uid))) === today
    // Later in the evening it has come already.
    if (wasLaid && now.getHours() >= 18) return null
    if (!at) return []
    const plans = await loadQuietPlans()
    if (plans.state === 'failed') return null
    const [plan] = plans.state === 'ready' ? plans.value : []
    if (!plan || (await isHeavy(uid, today))) return []
    const url = hasPath('/letters') ? `/letters?to=${plan.ownerId}` : '/plans'
    return [{ kind: 'buddy', at, content: { ...quietNudge(plan), data: { url } } } satisfies NudgeWish]
  })
  if (laid > 0) await store.set(laidKey(uid), today).catch(() => {})
}

/** Whether anything of the day tells of a low mood. What can't be read may. */
async function isHeavy(uid: string, day: string): Promise<boolean> {
  const [checkins, page] = await Promise.all([
    listCheckins(uid, day),
    backend.from('journal_entries').select('mood').match({ user_id: uid, date: day }).limit(1),
  ])
  if (checkins.error || page.error) return true
  return [...checkins.rows, ...page.data].some(({ mood }) => ['low', 'rough'].includes(moodValence(mood) ?? ''))
}
