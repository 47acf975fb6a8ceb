import { randomUUID } from 'node:crypto'
import { newPerson, operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { mondayOf, shiftDay } from '../dating.ts'
import { must } from '../writing.ts'

type Offer = {
  by: string
  title: string
  description?: string
  days: number
  /** How many days ago it began. */
  begun: number
  ifThen?: string
  /** How many of its tasks are done. */
  done?: number
}

const READING: Offer = {
  by: 'Daniel Okonkwo',
  title: 'Ten pages a day',
  days: 30,
  begun: 12,
  ifThen: 'When I lie down, I will read before I look at my phone.',
  done: 7,
}
const PIANO: Offer = {
  by: 'Maria-Magdalena Featherstonehaugh',
  title: 'The slow movement of the sonata, by heart and without the pedal',
  days: 45,
  begun: 2,
}
const OUTSIDE: Offer = {
  by: 'Yusuf Rahman',
  title: 'Outside before nine',
  description: 'Any weather, any distance. We tell each other what we saw.',
  days: 21,
  begun: 1,
}

/** Two buddies of her own, two friends who ask for her eye, a plan offered to her circle, and others who began with her. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  const today = days.at(-1) ?? ''
  const friends = await run<{ id: string; name: string; circle_id: string }>(
    `select a.id, a.display_name as name, m.circle_id from circle_members m join accounts a on a.id = m.user_id
     where m.circle_id in (select circle_id from circle_members where user_id = $1) and a.id <> $1`,
    [me.id],
  )
  const friend = (name: string) => friends.find((one) => one.name === name)
  const make = async (
    { by, title, description = '', days: length, begun, ifThen, done = 0 }: Offer,
    offered = false,
  ) => {
    const { id: owner, circle_id } = friend(by) ?? {}
    const [id, start] = [randomUUID(), shiftDay(today, -begun)]
    await run(
      `insert into plans (id, owner_id, title, description, duration_days, start_date, if_then, circle_id, created_at)
       values ($1, $2, $3, $4, $5, $6::date, $7, $8, $6::date + time '07:00')`,
      [id, owner, title, description, length, start, ifThen ?? null, offered ? circle_id : null],
    )
    await run(
      `insert into plan_tasks (plan_id, day_number, task_text, is_done, completed_at, completed_by_user_id)
       select $1, n, 'Today''s part', n <= $3::int, case when n <= $3::int then $2::date + n - 1 + time '20:00' end,
         case when n <= $3::int then $4::uuid end
       from generate_series(1, $5::int) n`,
      [id, start, done, owner, length],
    )
    return id
  }
  const buddy = (plan: unknown, who: unknown, status: string) =>
    run('insert into plan_buddy_invites (plan_id, buddy_id, status) values ($1, $2, $3)', [plan, who, status])

  await buddy(await make(READING), me.id, 'accepted')
  await buddy(await make(PIANO), me.id, 'pending')
  await make(OUTSIDE, true)

  const [foundation] = await run<{ id: string; start_date: string }>(
    `select id, start_date::text from plans where owner_id = $1 and template_id = '30-day-fitness'`,
    [me.id],
  )
  if (!foundation) return
  await buddy(foundation.id, friend('Sara Malik')?.id, 'accepted')
  await buddy(foundation.id, friend('Grace Adeyemi')?.id, 'pending')

  const monday = mondayOf(foundation.start_date)
  // Another sample person on this backend has them already.
  if ((await run('select from program_cohorts where week_start = $1::date', [monday])).length > 0) return

  // A cohort can't begin in a week that is over: it is moved there.
  const other = await newPerson(url, 'Ines Carvalho')
  const _plan = { id: randomUUID(), title: '30-day foundation', type: 'fitness', template_id: '30-day-fitness' }
  must(await other.client.rpc('create_plan', { _plan: { ..._plan, duration_days: 30, start_date: today } }))
  const circle = must(await other.client.rpc('join_program_cohort', { _plan_id: _plan.id }))
  await run('update program_cohorts set week_start = $2::date where circle_id = $1', [circle, monday])
  await run('update plans set start_date = $2::date where id = $1', [_plan.id, monday])
  await run(`update circles set name = '30 day foundation, ' || to_char($2::date, 'FMDD Mon') where id = $1`, [
    circle,
    monday,
  ])
}
