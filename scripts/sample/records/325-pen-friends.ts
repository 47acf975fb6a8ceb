import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'

/** Two pen friends from their circles, and somebody who asks. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  await operate(
    `insert into friendships (user_a, user_b, requested_by, status)
     select least($1, other), greatest($1, other), other, case place when 3 then 'pending' else 'accepted' end
     from (
       select distinct on (a.display_name) a.id as other, row_number() over (order by a.display_name desc) as place
       from circle_members m join accounts a on a.id = m.user_id
       where m.circle_id in (select circle_id from circle_members where user_id = $1) and a.id <> $1
     ) mates
     where place <= 3
     on conflict do nothing`,
    [me.id],
    url,
  )
}
