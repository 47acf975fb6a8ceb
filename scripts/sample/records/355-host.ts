import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'

/** One circle in which the host asks who is in, every evening, and has just done so. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  await operate(
    `with crew as (
       select c.id, h.id as habit from circles c join circle_habits h on h.circle_id = c.id and h.archived_at is null
       where c.name = 'Morning crew' and c.id in (select circle_id from circle_members where user_id = $1)
     ), set_up as (
       insert into circle_bot_settings (circle_id, bot_slug, enabled, config, updated_by)
       select id, slug, true, config::jsonb, $1 from crew, (values
         ('checkin', '{"time":"20:00","days":["0","1","2","3","4","5","6"],"source":"habit"}'), ('welcome', '{}')
       ) duty (slug, config)
     )
     insert into circle_messages (circle_id, content, created_at, bot_payload)
     select id, 'Walk 30 minutes: who''s in today? Already in: Sara Malik.', now() - interval '45 minutes',
       jsonb_build_object('source', 'habit', 'date', $2::text, 'habit_id', habit)
     from crew`,
    [me.id, days.at(-1)],
    url,
  )
}
