import { newPerson, operate, type Person } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { chance, insertAll, must, pick } from '../writing.ts'

const CIRCLES = [
  {
    name: 'Morning crew',
    kind: 'fitness',
    people: ['Sara Malik', 'Daniel Okonkwo', 'Yusuf Rahman'],
    habit: { name: 'Walk 30 minutes', detail: 'Any pace. The dog counts.', source: 'walk' },
    goals: [
      { title: 'Morning walks', action: 'Out of the door before eight' },
      { title: 'No-phone dinners', action: 'Phones stay in the hall' },
    ],
    answers: [
      'Slow, but I went.',
      'Legs like stone, head clear.',
      'Only to the corner and back.',
      'The long way round!',
    ],
  },
  {
    name: 'The Wednesday readers',
    kind: 'study',
    people: ['Maria-Magdalena Featherstonehaugh', 'Grace Adeyemi'],
    habit: { name: 'Read 10 pages', detail: null, source: 'reading' },
    goals: [],
    answers: [
      'Chapter four, twice.',
      'I finally like the narrator.',
      'Fell asleep on page three.',
      'The letter changes it all.',
    ],
  },
]

/** Circles that anybody can find. */
const PUBLIC = [
  { name: 'Sunday swimmers', kind: 'fitness', purpose: 'Cold water, warm tea. Come as you are.' },
  { name: 'A poem before bed', kind: 'poetry', purpose: null },
]

/** Two circles with other people in them, who do most of it most days. Today is still open. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const { client } = await newPerson(url, 'Hanna Lindqvist')
  for (const { name, kind, purpose } of PUBLIC) {
    const made = await client
      .rpc('create_circle_v2', { circle_name: name, _visibility: 'public' })
      .single<{ id: string }>()
    const id = must(made)?.id
    must(await client.rpc('set_circle_kind', { _circle_id: id, _kind: kind }))
    // No screen writes what a circle is about.
    await operate('update circles set purpose = $2 where id = $1', [id, purpose], url)
  }
  for (const { name, kind, people, habit, goals, answers } of CIRCLES) {
    const made = await me.client
      .rpc('create_circle_v2', { circle_name: name })
      .single<{ id: string; join_code: string }>()
    const { id: circle_id, join_code: code } = must(made) as { id: string; join_code: string }
    must(await me.client.rpc('set_circle_kind', { _circle_id: circle_id, _kind: kind }))
    const others = await Promise.all(people.map((person) => newPerson(url, person)))
    for (const other of others) must(await other.client.rpc('join_circle', { code }))

    const { id: habit_id } = must(
      await me.client
        .from('circle_habits')
        .insert({ ...habit, circle_id })
        .select('id')
        .single(),
    ) as { id: string }
    const today = days.at(-1)
    // Everybody has kept it for the last nine days, and most of them on most days before.
    const did = (who: Person, day: string, at: number) =>
      day === today ? who === others[0] : at >= days.length - 10 || chance(name, day, others.indexOf(who)) > 0.2
    for (const who of [me, ...others]) {
      const kept = days.filter((day, at) => did(who, day, at))
      await insertAll(
        who,
        'circle_habit_checkins',
        kept.map((local_date) => ({ habit_id, user_id: who.id, local_date })),
      )
      const said = kept.filter((day) => chance(name, day, 'answer') > 0.4)
      const words = said.map((date) => ({ date, answer: pick(answers, date, others.indexOf(who)) }))
      // Past questions are closed, so the app couldn't answer them any more.
      await operate(
        `insert into circle_answers (circle_id, user_id, date, answer)
         select $1, $2, date, answer from json_to_recordset($3) said (date date, answer text)`,
        [circle_id, who.id, JSON.stringify(words)],
        url,
      )
    }
    for (const goal of goals) {
      const added = await me.client
        .from('circle_goals')
        .insert({ ...goal, circle_id })
        .select('id')
        .single()
      const { id: goal_id } = must(added) as { id: string }
      for (const [at, who] of [me, ...others].entries()) {
        for (const _today of days.slice(-8, -1).filter((day) => chance(goal.title, day, at) > 0.25)) {
          must(await who.client.rpc('circle_check_in', { goal_id, _today }))
        }
      }
    }
    const [, , away] = others
    const _today = days.at(-1)
    if (away && _today) {
      must(
        await away.client.rpc('set_circle_away', { _circle: circle_id, _until: null, _note: 'With my mother', _today }),
      )
      await operate('update circle_away set from_date = from_date - 2 where circle_id = $1', [circle_id], url)
    }
    // The server dates all of it by its own clock.
    const dated: [string, string, string][] = [
      ['circle_habit_checkins', 'local_date', `habit_id = '${habit_id}'`],
      ['circle_answers', 'date', `circle_id = '${circle_id}'`],
      ['circle_checkins', 'date', `goal_id in (select id from circle_goals where circle_id = '${circle_id}')`],
    ]
    for (const [table, day, where] of dated) {
      const minutes = 'make_interval(mins => 480 + abs(hashtext(user_id::text || $1)) % 700)'
      await operate(`update ${table} set created_at = least(now(), ${day} + ${minutes}) where ${where}`, [name], url)
    }
    await operate(
      'update circle_members set joined_at = $2 where circle_id = $1',
      [circle_id, `${days[0]}T08:00Z`],
      url,
    )
  }
}
