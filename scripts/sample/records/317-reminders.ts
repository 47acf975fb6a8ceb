/*
 * Schedules items for the person and for their circle, each at a full hour one or two days from
 * now, in the time zone of the machine that runs this.
 */
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/** Two reminders for themselves, one for their circle, and a message to it that goes out tomorrow. */
export const fill: Fill = async (me) => {
  const circles = must(await me.client.from('circles').select('id').eq('name', 'Morning crew'))
  const _circle = circles?.[0]?.id
  const items = [
    { _kind: 'remind_me', _body: 'Water the plant on the stairs', days: 1, hour: 18 },
    {
      _kind: 'remind_me',
      _body: 'Ask Sara about the train on Saturday, and whether her brother is coming',
      days: 2,
      hour: 12,
    },
    { _kind: 'remind_circle', _circle, _body: 'bring something warm to drink', days: 2, hour: 7 },
    { _kind: 'message', _circle, _body: 'Good morning! Who is at the bridge at eight?', days: 1, hour: 8 },
  ]
  for (const { days, hour, ...item } of items) {
    const at = new Date()
    // Runs over the end of a month by itself: the 31st plus 1 is the 1st.
    at.setDate(at.getDate() + days)
    at.setHours(hour, 0, 0, 0)
    // The nulls come first so that an item with its own circle overrides them.
    must(await me.client.rpc('schedule_item', { _circle: null, _channel: null, ...item, _fire_at: at.toISOString() }))
  }
}
