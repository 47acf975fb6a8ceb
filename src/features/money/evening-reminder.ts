import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { UNSEEN } from '@/core/data/changed'
import { justLoaded } from '@/core/data/loads'
import { isMissingSchema } from '@/core/data/missing-growth'
import { isoDay, parseTime } from '@/core/days'
import { layNudges, type NudgeWish } from '@/features/notifications/nudges'
import { noticePermission } from '@/platform/notifications'
import { loadPrefs } from './prefs-store'

const KEYS = 'money:'
/** Whoever doesn't open the app for a week isn't reminded any longer. */
const EVENINGS = 7

const CONTENT = {
  title: 'Money',
  body: 'Anything you paid for today? It takes two taps.',
  data: { url: '/money?add=1' },
}

/** The next evenings at the chosen time. This one is left out once something was noted. */
export function eveningWishes(time: string | null, now: Date, hasNoted: boolean): NudgeWish[] {
  const at = parseTime(time)
  if (!at) return []
  return Array.from({ length: EVENINGS }, (_, later) => later).flatMap((later) => {
    if (later === 0 && hasNoted) return []
    const evening = new Date(now.getFullYear(), now.getMonth(), now.getDate() + later, at.hour, at.minute)
    return [{ kind: 'money', key: `${KEYS}${isoDay(evening)}`, at: evening, content: CONTENT }]
  })
}

const notedOn = async (uid: string, day: string): Promise<Answer<boolean>> =>
  mapAnswer(
    await ask(
      backend
        .from('money_entries')
        .select('id')
        .eq('user_id', uid)
        .eq('local_date', day)
        .limit(1)
        .setHeader(UNSEEN, '1'),
      isMissingSchema,
    ),
    (rows) => rows.length > 0,
  )

/** Lays the evening reminders of whoever is signed in. While their settings can't be read, those that are laid stay. */
export const layMoneyReminders = (uid: string): Promise<unknown> =>
  layNudges(KEYS, async () => {
    if (!uid || !(await noticePermission()).granted) return []
    const prefs = await justLoaded(`money-prefs:${uid}`, () => loadPrefs(uid))
    if (prefs.state === 'failed') return null
    const time = prefs.state === 'ready' ? prefs.value.options.eveningReminder : null
    if (!time) return []
    const now = new Date()
    const noted = await notedOn(uid, isoDay(now))
    return noted.state === 'ready' ? eveningWishes(time, now, noted.value) : null
  })
