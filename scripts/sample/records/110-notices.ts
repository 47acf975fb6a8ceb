import { newPerson, operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { chance, pick, SWIM_GOAL } from '../writing.ts'

const PEOPLE = ['Sara Malik', 'Daniel Okonkwo', 'Yusuf Rahman', 'Maria-Magdalena Featherstonehaugh']

type Told = { type: string; summary?: string; metadata?: object; alone?: true }

const UNREAD = 3

/** What has come in lately, newest first. */
const LATEST: Told[] = [
  {
    type: 'comment_replied',
    metadata: {
      entry_id: 'a-walk',
      preview: 'The lane behind the mill, you mean? I was there on Sunday and thought of you.',
    },
  },
  { type: 'post_liked', metadata: { entry_id: 'a-walk', source: 'entry_reaction' } },
  { type: 'letter_posted', metadata: { deliver_at: new Date(Date.now() + 7_200_000).toISOString() } },
  { type: 'friend_accepted', summary: 'accepted your friend request', metadata: { url: '/friends' } },
  { type: 'streak_milestone', summary: 'Thirty days of pages in a row.', metadata: { url: '/' }, alone: true },
  { type: 'group_invite', summary: 'invited you to The family cookbook', metadata: { url: '/teams' } },
  { type: 'badge_earned', alone: true },
]

/** What a quiet year leaves behind. */
const OLDER: Told[] = [
  { type: 'post_liked', metadata: { entry_id: 'an-older-page' } },
  { type: 'post_liked', metadata: { entry_id: 'an-older-page' } },
  { type: 'post_commented', metadata: { entry_id: 'an-older-page', preview: 'This made my morning.' } },
  { type: 'letter_posted', metadata: { kind: 'letter_arrived' } },
  {
    type: 'team_task_completed',
    summary: 'finished Book the pool',
    metadata: { url: `/team/${SWIM_GOAL}` },
  },
  { type: 'mutual_streak_partner_logged', summary: 'has written today. Your turn, if you like.' },
  { type: 'community_reply', summary: 'replied to Tea without milk, a defence', metadata: { url: '/post/tea' } },
  { type: 'community_post', summary: 'A new post in Slow mornings', metadata: { url: '/post/slow' }, alone: true },
]

/** Notices from a few people. The server writes them when something happens, so they are told by its own procedure. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const people = await Promise.all(PEOPLE.map((name) => newPerson(url, name)))
  const months = Math.min(OLDER.length * 6, Math.floor(days.length / 10))
  const told = [...LATEST, ...Array.from({ length: months }, (_, n) => pick(OLDER, n, 'notice'))]
  for (const [place, { type, summary = null, metadata = {}, alone }] of told.entries()) {
    const actor = alone ? null : people[place % people.length]?.id
    const hours = 0.2 + 2 * (place + chance(place, 'wait')) ** 2
    await operate(
      'select notify($1, $2, $3, _summary => $4, _metadata => $5)',
      [me.id, actor, type, summary, metadata],
      url,
    )
    // The one just told is the newest.
    await operate(
      `update notifications set created_at = now() - $2 * interval '1 hour', is_read = $3
       where id = (select id from notifications where user_id = $1 order by created_at desc limit 1)`,
      [me.id, hours, place >= UNREAD],
      url,
    )
  }
}
