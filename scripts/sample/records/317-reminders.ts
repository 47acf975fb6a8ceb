import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

const HOUR = 3_600_000

/** Two reminders for themselves, one for their circle, and a message to it that goes out tomorrow. */
export const fill: Fill = async (me) => {
  const circles = must(await me.client.from('circles').select('id').eq('name', 'Morning crew'))
  const _circle = circles?.[0]?.id
  const items = [
    { _kind: 'remind_me', _body: 'Water the plant on the stairs', hours: 3 },
    { _kind: 'remind_me', _body: 'Ask Sara about the train on Saturday, and whether her brother is coming', hours: 50 },
    { _kind: 'remind_circle', _circle, _body: 'bring something warm to drink', hours: 26 },
    { _kind: 'message', _circle, _body: 'Good morning! Who is at the bridge at eight?', hours: 20 },
  ]
  for (const { hours, ...item } of items) {
    const _fire_at = new Date(Date.now() + hours * HOUR).toISOString()
    must(await me.client.rpc('schedule_item', { _circle: null, _channel: null, ...item, _fire_at }))
  }
}
