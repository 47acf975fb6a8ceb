import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { mondayOf, shiftDay } from '../dating.ts'
import { must, SWIM_GOAL, SWIM_TASK } from '../writing.ts'

type Task = {
  title: string
  status?: string
  priority?: string
  /** Days from today. */
  due?: number
  /** Who holds it: 0 is the sample person. */
  by?: number[]
  /** Days ago on which it was finished. */
  done?: number
  description?: string
  steps?: { title: string; done?: number }[]
  comments?: [who: number, ago: number, words: string][]
}

const TASKS: Task[] = [
  {
    title: 'Book the pool for Tuesdays',
    status: 'in_progress',
    priority: 'high',
    due: 0,
    by: [0, 1],
    description: 'A lane for an hour, after seven. Done when all three of us have it in writing.',
    steps: [
      { title: 'Ask at the desk', done: 2 },
      { title: 'Compare with the old baths' },
      { title: 'Pay the deposit' },
    ],
    comments: [
      [1, 3, 'They open the small pool at six now. Would that be too early for you two?'],
      [2, 2, 'For me, yes. Half past seven?'],
      [0, 1, 'Half past seven it is. I’ll ask them tomorrow.'],
    ],
  },
  { title: 'Learn to breathe out under water', status: 'in_progress', priority: 'urgent', due: -3, by: [0] },
  { title: 'Find goggles that don’t leak', due: 2, by: [0], priority: 'low' },
  {
    title: 'Write down what each of us is afraid of, and what would make the deep end feel like the shallow one',
    due: 5,
    by: [0, 1, 2],
    comments: [[2, 1, 'Mine is a short list: the deep end.']],
  },
  { title: 'Swim one length without stopping', due: 21 },
  { title: 'A day at the lake, all together', due: 60, priority: 'low' },
  { title: 'Ask the instructor about a course', status: 'blocked', by: [2], priority: 'high' },
  { title: 'Float on the back for a minute', done: 1, by: [0, 1] },
  { title: 'Put the face in', done: 6, by: [0] },
  { title: 'Choose a pool', done: 13, by: [1] },
  { title: 'Buy three swimming caps', done: 20, by: [2] },
]

const NOTES = [
  'I floated! For eleven seconds, Daniel counted.',
  'Two visits, one of them only to the café. Next week the café comes second.',
]

/** A goal with two others, one that was let go, an invitation, and open goals of people whom nobody knows. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  const today = days.at(-1) ?? ''
  const ago = (n: number, hour = 18) => `${shiftDay(today, -n)}T${hour}:10Z`
  const named = (name: string) => newPerson(url, name)
  const [sara, daniel, grace, hanna] = await Promise.all([
    ...[named('Sara Malik'), named('Daniel Okonkwo'), named('Grace Adeyemi'), named('Hanna Lindqvist')],
  ])
  const began = async (who: Person, goal: object) =>
    must(await who.client.from('team_visions').insert({ owner_id: who.id, ...goal })) as null

  // Another sample person at the same backend gets other ids.
  const isFirst = (await run('select from team_visions where id = $1', [SWIM_GOAL])).length === 0
  const swim = isFirst ? SWIM_GOAL : randomUUID()
  await began(me, {
    id: swim,
    title: 'Learn to swim by summer',
    category: 'friends',
    description: 'None of us ever learned it. By the first warm day we swim out to the raft and back, side by side.',
  })
  await run(
    `update team_visions set why = 'Because the lake is ten minutes away, and we only ever look at it.', ask_weekday = 5,
       target_date = $2, created_at = $3 where id = $1`,
    [swim, shiftDay(today, 150), ago(30)],
  )
  const team = [me, sara, daniel] as Person[]
  const code = must(await me.client.rpc('new_team_invite_code', { _vision_id: swim }))
  for (const who of team.slice(1)) must(await who.client.rpc('join_team_vision_by_code', { _code: code }))
  await run(`update team_members set role = 'co_lead' where (vision_id, user_id) = ($1, $2)`, [swim, sara?.id])
  await run('update team_members set joined_at = $2 where vision_id = $1', [swim, ago(29)])

  for (const [place, task] of TASKS.entries()) {
    const id = place === 0 && isFirst ? SWIM_TASK : randomUUID()
    const holder = team[task.by?.[0] ?? 0]?.id
    const add = (id: string, title: string, parent: string | null, done: number | undefined, order: number) =>
      run(
        `insert into team_tasks (id, vision_id, title, description, status, priority, due_date, parent_task_id,
           created_by_user_id, completed_at, completed_by_user_id, sort_order, created_at)
         values ($1, $2, $3, $4, $5, $6, $7, $8, $9, $10, $11, $12, $13)`,
        [
          ...[id, swim, title, parent ? '' : (task.description ?? '')],
          ...[done === undefined ? (!parent && task.status) || 'not_started' : 'done', task.priority ?? 'medium'],
          ...[task.due === undefined || parent ? null : shiftDay(today, task.due), parent],
          ...[team[place % 3]?.id, done === undefined ? null : ago(done), done === undefined ? null : holder],
          ...[order, ago(26 - place)],
        ],
      )
    await add(id, task.title, null, task.done, place + 1)
    for (const [at, step] of (task.steps ?? []).entries()) await add(randomUUID(), step.title, id, step.done, at + 1)
    for (const at of task.by ?? []) {
      await run(
        'insert into team_task_assignees (task_id, user_id, assigned_by_user_id, created_at) values ($1, $2, $2, $3)',
        [id, team[at]?.id, ago(25 - place)],
      )
    }
    for (const [who, days, words] of task.comments ?? []) {
      await run('insert into team_task_comments (task_id, user_id, content, created_at) values ($1, $2, $3, $4)', [
        ...[id, team[who]?.id, words, ago(days, 8 + who)],
      ])
    }
  }
  for (const [at, content] of NOTES.entries()) {
    const week_of = mondayOf(today)
    await run('insert into team_check_ins (vision_id, user_id, week_of, content) values ($1, $2, $3, $4)', [
      ...[swim, team[at + 1]?.id, week_of, content],
    ])
  }
  // The log tells the same, at the hours at which it happened.
  await run('delete from team_activity_log where vision_id = $1', [swim])
  await run(
    `insert into team_activity_log (vision_id, user_id, action, target_type, target_id, metadata, created_at)
     select $1, who, action, case when task is not null then 'task' end, task, coalesce(words, '{}'), at from (
       select user_id, 'member_joined', null::uuid, null::jsonb, joined_at from team_members where vision_id = $1 and role <> 'owner'
       union all
       select created_by_user_id, 'task_created', id, jsonb_build_object('title', title), created_at
       from team_tasks where vision_id = $1 and parent_task_id is null
       union all
       select completed_by_user_id, 'task_completed', id, jsonb_build_object('title', title), completed_at
       from team_tasks where vision_id = $1 and parent_task_id is null and status = 'done'
       union all
       select c.user_id, 'task_commented', t.id, jsonb_build_object('title', t.title), c.created_at
       from team_task_comments c join team_tasks t on t.id = c.task_id where t.vision_id = $1
       union all
       select user_id, 'check_in_posted', null, null, created_at from team_check_ins where vision_id = $1
     ) log (who, action, task, words, at)`,
    [swim],
  )
  await run(
    `update team_milestones set hit_at = case when target_pct = 25 then $2::timestamptz end where vision_id = $1`,
    [...[swim, ago(6)]],
  )
  must(
    await me.client.from('week_steps').insert({
      vision_id: swim,
      week_start: mondayOf(today),
      created_on: today,
      body: 'Ask at the baths about Tuesdays',
      team_task_id: isFirst ? SWIM_TASK : null,
    }),
  )

  const run10 = randomUUID()
  await began(me, { id: run10, title: 'Run ten kilometres without a stitch', category: 'fitness_cohort' })
  must(
    await me.client.rpc('let_go_vision', {
      _vision_id: run10,
      _note: 'I learned I like running with people, not alone.',
    }),
  )
  await run('update team_visions set created_at = $2, completed_at = $3, let_go_at = $3 where id = $1', [
    ...[run10, ago(300), ago(70)],
  ])
  await run('update team_members set joined_at = $2 where vision_id = $1', [run10, ago(300)])

  const cookbook = randomUUID()
  await began(grace as Person, { id: cookbook, title: 'The family cookbook', category: 'family' })
  must(
    (await grace?.client.from('team_vision_invites').insert({ vision_id: cookbook, invited_user_id: me.id })) as never,
  )
  for (const [title, category, description] of [
    ['Plant a thousand trees in the valley', 'custom', 'Saturdays from nine. Spades are there, gloves are yours.'],
    ['Read the long ones', 'study_group', 'One thick novel a season, thirty pages a day.'],
  ]) {
    const id = randomUUID()
    await began(hanna as Person, { id, title, category, description, is_public: true })
    must(
      await (hanna as Person).client
        .from('team_visions')
        .update({ looking_for_members: category === 'custom' })
        .eq('id', id),
    )
    must(await (hanna as Person).client.from('team_tasks').insert({ vision_id: id, title: 'Tell two friends' }))
  }
  // The inbox has its own records of all this.
  await run(
    `delete from notifications where user_id = $1 and type ~ '^(team|group_invite)' and created_at > now() - interval '3 minutes'`,
    [me.id],
  )
}
