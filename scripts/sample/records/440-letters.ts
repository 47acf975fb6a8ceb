import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'

type Sent = { from: 'me' | 'friend'; to: 'me' | 'friend' | null; daysAgo: number; opened?: boolean } & Look
type Look = { subject: string | null; body: string; stationery: string; stamp: string }

const LETTERS: Sent[] = [
  {
    from: 'friend',
    to: 'me',
    daysAgo: 40,
    opened: true,
    subject: 'The house by the lake',
    stationery: 'ruled',
    stamp: 'leaf',
    body: `We got the keys on Friday. There is no hot water yet, and the kitchen smells of other people's soup, but in the morning the whole room is full of light from the water.

You have to come as soon as the trains run again. I'll make the figs you like.`,
  },
  {
    from: 'me',
    to: 'friend',
    daysAgo: 37,
    opened: true,
    subject: 'Re: The house by the lake',
    stationery: 'cream',
    stamp: 'lamp',
    body: 'Figs! Then I have no choice. I looked at the trains, and the first weekend of next month would work. I am bringing the good kettle, whatever the water says.',
  },
  {
    from: 'friend',
    to: 'me',
    daysAgo: 2,
    subject: null,
    stationery: 'airmail',
    stamp: 'bird',
    body: 'A short one today, from the ferry. The coast is grey and very beautiful, and I thought of our walk in the rain, when you carried both bags and complained about neither.',
  },
  {
    from: 'me',
    to: null,
    daysAgo: 6,
    subject: 'For whoever taught me to swim',
    stationery: 'grid',
    stamp: 'wave',
    body: 'You will not remember me, but I remember the blue rope, and how you walked beside it the whole way. I swam a kilometre this week. Thank you for walking.',
  },
  {
    from: 'me',
    to: 'me',
    daysAgo: -300,
    subject: 'Next autumn',
    stationery: 'cream',
    stamp: 'moon',
    body: 'By now the marathon is over, one way or the other. I hope you still run in the evenings, and that you stopped counting every minute of it.',
  },
]

/** Letters that were opened, that wait, that travel, and one that is sealed until next autumn. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const [friend] = await operate<{ id: string }>(
    `select case user_a when $1 then user_b else user_a end as id from friendships
     where $1 in (user_a, user_b) and status = 'accepted' order by created_at, id limit 1`,
    [me.id],
    url,
  )
  const idOf = { me: me.id, friend: friend?.id }
  const rows = LETTERS.filter(({ from, to }) => idOf[from] && (to === null || idOf[to])).map((letter) => ({
    ...letter,
    sender_id: idOf[letter.from],
    recipient_id: letter.to && idOf[letter.to],
  }))
  await operate(
    `insert into letters
       (sender_id, recipient_id, subject, body, stationery, stamp, sent_at, deliver_at, opened_at, share_token, told_at)
     select sender_id, recipient_id, subject, body, stationery, stamp, least(at, now()) - interval '5 hours', at,
       case when opened then at + interval '2 hours' end,
       case when recipient_id is null then replace(gen_random_uuid()::text, '-', '') end,
       case when at < now() then now() end
     from jsonb_to_recordset($1::jsonb) as r
       (sender_id uuid, recipient_id uuid, subject text, body text, stationery text, stamp text, "daysAgo" int, opened boolean),
       lateral (select date_trunc('day', now()) + interval '9 hours' - make_interval(days => "daysAgo") as at) _`,
    [JSON.stringify(rows)],
    url,
  )
}
