import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { moodValence } from '@/features/moods/mood-rules'
import type { MoodDay } from './totals'

/** The days whose diary page has a mood, and whether it was a hard one. */
export async function moodDays(uid: string, from: string, to: string): Promise<Answer<MoodDay[]>> {
  const rows = await ask(
    backend
      .from('journal_entries')
      .select('date, mood')
      .eq('user_id', uid)
      .gte('date', from)
      .lte('date', to)
      .not('mood', 'is', null),
  )
  return mapAnswer(rows, (pages) =>
    pages.map(({ date, mood }) => ({ date, hard: ['low', 'rough'].includes(moodValence(mood) ?? '') })),
  )
}
