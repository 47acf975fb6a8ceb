import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

type Said = { from_bot: boolean; ago: number; body: string; [more: string]: unknown }

const bot = (ago: number, body: string, more: object = {}): Said => ({ from_bot: true, ago, body, ...more })
const mine = (ago: number, body: string): Said => ({ from_bot: false, ago, body })

type Helper = { username: string; name: string; description: string; category: string; by: string }
const HELPERS: (Helper & { commands: object[]; said: Said[] })[] = [
  {
    username: 'balcony_bot',
    name: 'Balcony',
    description: 'Reminds you which pot wants water, and which one had too much.',
    category: 'habits',
    by: 'Sara Malik',
    commands: [
      { command: 'today', description: 'Who is thirsty today' },
      { command: 'add', description: 'Tell me of a new plant' },
      { command: 'holiday', description: 'A list for whoever waters while you are away' },
    ],
    said: [
      mine(3100, '/add'),
      bot(3099, 'What is it, and where does it stand?'),
      mine(3097, 'A basil, by the kitchen window'),
      bot(3096, 'Basil, a little every day and never from above. I will tell you.'),
      bot(62, 'Good morning! The basil and the two ferns are dry. The fig is fine.', {
        buttons: [
          [
            { text: 'Watered all', data: 'all' },
            { text: 'Only the basil', data: 'basil' },
          ],
          [{ text: 'Remind me tonight', data: 'later' }],
        ],
        reply_keyboard: {
          rows: [['Who is next?', 'Show the list']],
          one_time: false,
          placeholder: 'Ask about a plant',
        },
      }),
    ],
  },
  {
    username: 'word_a_day_bot',
    name: 'A word a day',
    description: 'One old word every morning, with a sentence to take along.',
    category: 'study',
    by: 'Daniel Okonkwo',
    commands: [],
    said: [
      bot(1900, 'Apricity: the warmth of the sun in winter.'),
      mine(1880, 'That one stays with me'),
      bot(460, 'Petrichor: the smell of rain on dry ground.', { read: true }),
    ],
  },
]

/** Chats with two bots that others made, both in the directory, and one bot of the person's own. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  for (const { said, by, ...helper } of HELPERS) {
    const [chat] = await operate<{ chat_id: string }>(
      `with maker as (
         select m.user_id from circle_members m join accounts a on a.id = m.user_id
         where a.display_name = $2 and m.circle_id in (select circle_id from circle_members where user_id = $1) limit 1
       ),
       made as (
         -- Another sample person on this backend may know it already.
         insert into bots (owner_id, username, name, description, commands, listed_category, listed_requested_at, listed_at,
           token_prefix, created_at)
         select user_id, $3, $4, $5, $6, $7, now() - interval '30 days', now() - interval '29 days', 'wb_4c1f7a',
           now() - interval '40 days'
         from maker on conflict (username) do update set commands = excluded.commands returning id
       ),
       key as (insert into bot_keys (bot_id) select id from made on conflict do nothing)
       insert into bot_chats (bot_id, user_id, read_at, created_at)
       select id, $1, now() - interval '5 hours', now() - interval '3 days' from made returning chat_id`,
      [me.id, by, helper.username, helper.name, helper.description, JSON.stringify(helper.commands), helper.category],
      url,
    )
    await operate(
      `insert into bot_messages (chat_id, user_id, from_bot, body, buttons, reply_keyboard, created_at)
       select $1, $2, from_bot, body, buttons, reply_keyboard, now() - ago * interval '1 minute'
       from jsonb_to_recordset($3) as said (from_bot boolean, ago int, body text, buttons jsonb, reply_keyboard jsonb)`,
      [chat?.chat_id, me.id, JSON.stringify(said)],
      url,
    )
  }
  const make = (_username: string) =>
    me.client.rpc('create_bot', {
      _username,
      _name: 'Soup of the day',
      _description: 'Looks into the fridge list and suggests a soup.',
    })
  if ((await make('soup_bot')).error) must(await make(`soup_${me.id.slice(0, 6)}_bot`))
}
