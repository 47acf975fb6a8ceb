import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { withMarks } from '@/core/data/people'
import { shiftDay } from '@/core/days'
import { readShowcase } from '@/features/challenges/badges/badges-store'
import { scheduleFrom, streak } from '@/features/habit-rows/streak-rules'
import { daysByHabit } from '@/features/habit-rows/stretches'

/** Somebody as others see them. */
export type Profile = {
  id: string
  username: string
  display_name: string
  avatar_url: string | null
  avatar_mark?: string | null
  bio: string | null
  streak_days: number
  longest_streak: number
  created_at: string
  is_private: boolean
}

/** "ready" with null: nobody has this username. */
export const loadProfile = (username: string): Promise<Answer<Profile | null>> =>
  ask(
    withMarks((mark) =>
      backend
        .from('users')
        .select(
          `id, username, display_name, avatar_url, bio, streak_days, longest_streak, created_at, is_private${mark}`,
        )
        .eq('username', username)
        .maybeSingle(),
    ) as never,
  )

export type SharedPage = {
  id: string
  opening: string
  created_at: string
  mood: string | null
  journal_media: { url: string }[]
}

/** Their newest shared pages, and how many there are. */
export async function loadShared(userId: string): Promise<Answer<{ pages: SharedPage[]; count: number }>> {
  const rows = backend
    .from('journal_entries')
    .select('id, opening, created_at, mood, journal_media(url)', { count: 'exact' })
    .eq('user_id', userId)
    .eq('is_published', true)
    .order('created_at', { ascending: false })
    .order('sort_order', { referencedTable: 'journal_media' })
    .limit(1, { referencedTable: 'journal_media' })
    .limit(30)
  let count = 0
  const pages = await ask(
    rows.then((answer) => {
      count = answer.count ?? 0
      return answer
    }),
  )
  return mapAnswer(pages, (found) => ({ pages: found as SharedPage[], count: Math.max(count, found.length) }))
}

export type Thought = { id: string; content: string; photo_url: string | null; created_at: string }

/** What they said under their own name. */
export const loadThoughts = async (userId: string): Promise<Answer<Thought[]>> =>
  mapAnswer(await ask(backend.rpc('thoughts_of', { _user: userId, _limit: 30 })), (rows) => rows as never as Thought[])

export type PublicHabit = {
  id: string
  name: string
  icon: string | null
  color: string | null
  streak: number
  /** The last seven days, oldest first. */
  last7: boolean[]
}

/** The habits that somebody shows, with their runs from the beginning on. */
export async function loadPublicHabits(userId: string, today: string): Promise<Answer<PublicHabit[]>> {
  const [habits, days] = await Promise.all([
    ask(backend.rpc('public_habits_of', { _user_id: userId })),
    ask(backend.rpc('public_habit_days', { _user_id: userId, _since: '1970-01-01' })),
  ])
  if (habits.state !== 'ready' || habits.value.length === 0) return mapAnswer(habits, () => [])
  return mapAnswer(days, (rows) => {
    const logs = daysByHabit(rows)
    return habits.value.map(({ id, name, icon, color, frequency, custom_days }) => {
      const own = logs.get(id) ?? []
      const done = new Set(own.filter(({ status }) => status === 'done').map(({ date }) => date))
      return {
        id,
        name,
        icon,
        color,
        streak: streak(own, today, scheduleFrom(frequency, custom_days)),
        last7: Array.from({ length: 7 }, (_, at) => done.has(shiftDay(today, at - 6))),
      }
    })
  })
}

export async function loadBadges(userId: string) {
  const { badges, failed } = await readShowcase(userId)
  if (failed) throw new Error('The badges were not read')
  return badges.slice(0, 3)
}

/** Whether the person has blocked somebody. */
export const loadIsBlocked = async (uid: string, otherId: string): Promise<Answer<boolean>> =>
  mapAnswer(
    await ask(
      backend.from('blocks').select('blocked_id').eq('blocker_id', uid).eq('blocked_id', otherId).maybeSingle(),
    ),
    (row) => row !== null,
  )
