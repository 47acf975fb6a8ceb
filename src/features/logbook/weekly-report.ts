import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import { timeZone } from '@/core/days'

/** Whether the person has asked for their week in numbers. */
export async function loadWeeklyReport(uid: string): Promise<Answer<boolean>> {
  const row = await ask(backend.from('weekly_report_prefs').select('is_on').eq('user_id', uid).maybeSingle())
  return mapAnswer(row, (prefs) => prefs?.is_on === true)
}

/** Sundays at seven in the evening, where the person is. */
export async function setWeeklyReport(on: boolean): Promise<Answer<unknown>> {
  const choice = { _on: on, _weekday: 0, _hour: 19, _tz: timeZone() }
  const set = await surely('weekly report', () => ask(backend.rpc('set_weekly_report', choice)))
  if (set.state === 'ready') changed('weekly_report_prefs')
  return set
}
