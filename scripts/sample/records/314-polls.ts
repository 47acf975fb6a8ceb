/*
 * Puts polls into a circle, each with its message, its options and the votes already given. One
 * statement stores message and poll together, and the id it returns then ties options and votes to
 * the poll. People are written as names and looked up among the circle's members, while options
 * are known by their position.
 */
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'

/**
 * A vote is a position in options, counted from 0. Without closedMinutesAgo the poll stays open.
 */
type Sample = {
  by: string
  minutesAgo: number
  question: string
  options: string[]
  anonymous?: boolean
  closedMinutesAgo?: number
  votes: Record<string, number>
}

const POLLS: Sample[] = [
  {
    by: 'Sara Malik',
    minutesAgo: 3 * 1440,
    question: 'Where shall we meet?',
    options: ['The bridge by the mill', 'The school', 'My front door'],
    closedMinutesAgo: 2 * 1440,
    votes: { me: 0, 'Sara Malik': 2, 'Daniel Okonkwo': 0, 'Yusuf Rahman': 0 },
  },
  {
    by: 'me',
    minutesAgo: 50,
    question: 'Tea or cocoa for Saturday?',
    options: ['Tea', 'Cocoa', 'Both, and a second flask'],
    anonymous: true,
    votes: { me: 1, 'Yusuf Rahman': 2 },
  },
  {
    by: 'Daniel Okonkwo',
    minutesAgo: 40,
    question: 'Shall we take the long way round the lake next time?',
    options: ['Yes', 'No', 'Maybe'],
    votes: { 'Daniel Okonkwo': 0, 'Sara Malik': 2 },
  },
]

/** Three polls in a circle: one is closed, one is one's own, and one waits for one's vote. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  // Each row repeats the circle's id, so the first one is enough to tell where the polls go.
  const members = await run<{ circle: string; id: string; name: string }>(
    `select c.id as circle, a.id, a.display_name as name
     from circles c join circle_members m on m.circle_id = c.id join accounts a on a.id = m.user_id
     where c.name = 'Morning crew' and c.id in (select circle_id from circle_members where user_id = $1)`,
    [me.id],
  )
  const idOf = (name: string) => (name === 'me' ? me.id : members.find((one) => one.name === name)?.id)
  const at = (minutesAgo: number) => new Date(Date.now() - minutesAgo * 60_000).toISOString()
  for (const { by, minutesAgo, question, options, anonymous = false, closedMinutesAgo, votes } of POLLS) {
    // The message comes first because the poll keeps its id, and in one statement neither is
    // stored without the other. The poll takes its circle, maker and time from the message row, so
    // the two cannot differ.
    const [poll] = await run<{ id: string }>(
      `with said as (
         insert into circle_messages (circle_id, user_id, content, bot_payload, created_at)
         values ($1, $2, 'Poll: ' || $3, '{"poll": true}', $5) returning *
       )
       insert into circle_polls (circle_id, message_id, creator_id, question, anonymous, created_at, closed_at)
       select circle_id, id, user_id, $3, $4, created_at, $6 from said returning id`,
      [
        members[0]?.circle,
        idOf(by),
        question,
        anonymous,
        at(minutesAgo),
        closedMinutesAgo ? at(closedMinutesAgo) : null,
      ],
    )
    const labels = options.map((label, idx) => ({ idx, label }))
    // In the tea poll, me: 1 becomes the person's id with option_idx 1, which is Cocoa.
    const given = Object.entries(votes).map(([name, option]) => ({ user_id: idOf(name), option_idx: option }))
    // The null row only lends its column types.
    await run(
      `insert into circle_poll_options (poll_id, idx, label)
       select $1, idx, label from jsonb_populate_recordset(null::circle_poll_options, $2)`,
      [poll?.id, JSON.stringify(labels)],
    )
    await run(
      `insert into circle_poll_votes (poll_id, user_id, option_idx)
       select $1, user_id, option_idx from jsonb_populate_recordset(null::circle_poll_votes, $2)`,
      [poll?.id, JSON.stringify(given)],
    )
  }
}
