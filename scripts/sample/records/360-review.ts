import type { Fill } from '../all-records.ts'
import { dateRows, mondayOf, shiftDay } from '../dating.ts'
import { must } from '../writing.ts'

/** The last week but one, looked back on its Sunday evening. The last one still waits. */
export const fill: Fill = async (me, days) => {
  const week_start = shiftDay(mondayOf(days.at(-1) ?? ''), -14)
  const { data: plans } = await me.client.from('plans').select('id').eq('owner_id', me.id).order('start_date')
  const note = 'Two pages on a Wednesday, and nothing fell apart because of it. Keep the evenings short.'
  const review = {
    week_start,
    local_date: shiftDay(week_start, 6),
    plan_choices: (plans ?? []).map(({ id }) => ({ plan_id: id, choice: 'keep' })),
    focus_if_then: 'When the kettle is on, I will stretch',
    note,
  }
  must(await me.client.from('weekly_reviews').insert(review))
  await dateRows(me, 'weekly_reviews', "local_date + interval '20 hours'")
}
