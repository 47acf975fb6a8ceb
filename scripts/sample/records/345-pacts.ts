import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/** By the day, today last: "d" done, "s" skipped, "." nothing. */
const MINE = 'ddddddddds.ddddddddd'
const THEIRS = 'dddddddddd.ddddsdddd'

/** A pact of twenty days with one freeze spent, still open today, and an ask for another one. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  const friends = await run<{ id: string; name: string }>(
    `select a.id, a.display_name as name from circle_members m join accounts a on a.id = m.user_id
     where m.circle_id in (select circle_id from circle_members where user_id = $1) and a.id <> $1`,
    [me.id],
  )
  const idOf = (name: string) => friends.find((friend) => friend.name === name)?.id
  const [sara, daniel] = [idOf('Sara Malik'), idOf('Daniel Okonkwo')]
  const begin = async (
    from: unknown,
    to: unknown,
    title: string,
    action: string,
    day: string | undefined,
    yes: boolean,
  ) => {
    const [pact] = await run<{ id: string }>(
      `with pact as (
         insert into mutual_streaks (title, action, created_by_user_id, start_date, created_at, conversation_id)
         values ($3, $4, $1, $5::date, $5::date + time '18:00', (
           select id from conversations where (first_id, second_id) = (least($1::uuid, $2::uuid), greatest($1::uuid, $2::uuid))
         )) returning id, created_at
       ), members as (
         insert into mutual_streak_members (streak_id, user_id, created_at)
         select id, who, created_at from pact, unnest(case when $6 then array[$1, $2]::uuid[] else array[$1]::uuid[] end) who
       ), asks as (
         insert into mutual_streak_invites (streak_id, from_user_id, to_user_id, status, responded_at, created_at)
         select id, $1, $2, case when $6 then 'accepted' else 'pending' end, case when $6 then created_at end, created_at from pact
       )
       select id from pact`,
      [from, to, title, action, day, yes],
    )
    return pact?.id
  }

  const last = days.slice(-MINE.length)
  const pact = await begin(me.id, sara, 'Evening walk', 'Twenty minutes outside after dinner', last[0], true)
  await begin(daniel, me.id, 'Read before bed', 'Ten pages, and the phone stays in the hall', days.at(-2), false)
  const logs = last.flatMap((day, at) =>
    [MINE, THEIRS].flatMap((letters, who) => {
      const letter = letters.slice(-last.length)[at]
      const status = { d: 'done', s: 'skipped' }[letter ?? '']
      // Today she has been out already.
      return status && !(who === 0 && day === days.at(-1))
        ? [{ who: [me.id, sara][who], day, status, reason: status === 'skipped' ? 'Travelling' : null }]
        : []
    }),
  )
  await run(
    `insert into mutual_streak_logs (streak_id, user_id, date, status, reason, created_at, updated_at)
     select $1, who, day, status, reason, at, at from (
       select *, least(now(), day + make_interval(mins => 1080 + abs(hashtext(who::text || day)) % 200)) as at
       from json_to_recordset($2) l (who uuid, day date, status text, reason text)
     ) dated`,
    [pact, JSON.stringify(logs)],
  )
  const missed = last[MINE.indexOf('.') - MINE.length + last.length]
  if (missed) {
    await run(
      `insert into mutual_streak_freezes (streak_id, date, used_by, created_at) values ($1, $2::date, $3, $2::date + interval '32 hours')`,
      [pact, missed, sara],
    )
  }
  // Counting it also gives the badges of the two.
  must(await me.client.rpc('recompute_mutual_streak', { _streak_id: pact, _today: days.at(-1) }))
}
