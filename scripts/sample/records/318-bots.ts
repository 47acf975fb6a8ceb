/*
 * Gives the sample person chats with two bots made by people from their circles, and a bot of
 * their own. Each helper's bot is set up directly in the database under a fresh token, then its
 * conversation is filled in, and a photo, if it has one, goes through the bot API with that same
 * token. A username can be taken already, so each bot has a second one with a piece of the
 * person's id in it.
 */
import { randomUUID } from 'node:crypto'
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { makePicture } from '../pictures.ts'
import { must } from '../writing.ts'

/**
 * ago is in minutes. The open end takes what only some messages carry, such as buttons or a reply
 * keyboard.
 */
type Said = { from_bot: boolean; ago: number; body: string; [more: string]: unknown }

const bot = (ago: number, body: string, more: object = {}): Said => ({ from_bot: true, ago, body, ...more })
const mine = (ago: number, body: string): Said => ({ from_bot: false, ago, body })

type Photo = { ago: number; caption: string }
/**
 * by is a display name and has to belong to somebody who shares a circle with the person;
 * otherwise the bot is not made.
 */
type Helper = {
  username: string
  name: string
  description: string
  category: string
  by: string
  commands: object[]
  photo?: Photo
}
const HELPERS: (Helper & { said: Said[] })[] = [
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
    photo: { ago: 3000, caption: 'Where yours could stand in a year' },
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
      bot(420, 'Petrichor: the smell of rain on dry ground.'),
    ],
  },
]

/** Chats with two bots that others made, both in the directory, and one bot of the person's own. */
export const fill: Fill = async (me) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  // For an id that begins with 3f9a1c, balcony_bot becomes balcony_3f9a1c_bot, so the name still
  // ends in _bot.
  const ownName = (username: string) => username.replace(/_bot$/, `_${me.id.slice(0, 6)}_bot`)
  for (const { said, ...helper } of HELPERS) {
    // Both tries can use the same token, since a taken name stores neither bot nor key.
    const token = randomUUID()
    // Another sample person on this backend may have the name already.
    const chat =
      (await open(helper, token, me.id, url)) ??
      (await open({ ...helper, username: ownName(helper.username) }, token, me.id, url))
    if (!chat) throw new Error(`Nobody in the sample person's circles makes ${helper.username}`)
    // A field that a message lacks, such as buttons on the person's own lines, comes out as null.
    await operate(
      `insert into bot_messages (chat_id, user_id, from_bot, body, buttons, reply_keyboard, created_at)
       select $1, $2, from_bot, body, buttons, reply_keyboard, now() - ago * interval '1 minute'
       from jsonb_to_recordset($3) as said (from_bot boolean, ago int, body text, buttons jsonb, reply_keyboard jsonb)`,
      [chat, me.id, JSON.stringify(said)],
      url,
    )
    // Has to use the token from this round, as open stores only its hash and first nine
    // characters.
    if (helper.photo) await sendPhoto(url, token, chat, helper.photo)
  }
  const make = (_username: string) =>
    me.client.rpc('create_bot', {
      _username,
      _name: 'Soup of the day',
      _description: 'Looks into the fridge list and suggests a soup.',
    })
  // Any error on the plain name leads to the second one, and only there does a failure stop the
  // run.
  if ((await make('soup_bot')).error) must(await make(ownName('soup_bot')))
}

/** Lets somebody from the person's circles have made a bot, and the person have opened it. Nothing, where its name is taken. */
async function open(helper: Helper, token: string, person: string, url: string): Promise<string | undefined> {
  // Each step selects from the one before, so a missing maker or a taken username leaves made
  // empty: no key, no chat, no row returned. Postgres runs the key insert although nothing reads
  // from it. The chat is read up to 5 hours ago, which puts the balcony line of 62 minutes ago
  // after the mark and the word of 420 minutes ago before it.
  const [chat] = await operate<{ chat_id: string }>(
    `with maker as (
       select m.user_id from circle_members m join accounts a on a.id = m.user_id
       where a.display_name = $2 and m.circle_id in (select circle_id from circle_members where user_id = $1) limit 1
     ),
     made as (
       insert into bots (owner_id, username, name, description, commands, listed_category, listed_requested_at, listed_at,
         token_prefix, created_at)
       select user_id, $3, $4, $5, $6, $7, now() - interval '30 days', now() - interval '29 days', left($8, 9),
         now() - interval '40 days'
       from maker on conflict (username) do nothing returning id
     ),
     key as (insert into bot_keys (bot_id, token_hash) select id, private.token_hash($8) from made)
     insert into bot_chats (bot_id, user_id, read_at, created_at)
     select id, $1, now() - interval '5 hours', now() - interval '3 days' from made returning chat_id`,
    [
      person,
      helper.by,
      helper.username,
      helper.name,
      helper.description,
      JSON.stringify(helper.commands),
      helper.category,
      token,
    ],
    url,
  )
  return chat?.chat_id
}

/** As the bot's own program does. */
async function sendPhoto(url: string, token: string, chat: string, { ago, caption }: Photo): Promise<void> {
  const form = new FormData()
  form.append('chat_id', chat)
  form.append('caption', caption)
  form.append('photo', new Blob([new Uint8Array(await makePicture(caption))]))
  // No content type here: fetch adds it for a form, with the boundary that separates the parts.
  const headers = { authorization: `Bearer ${token}` }
  const answer = await fetch(`${url}/functions/v1/bot-api/sendPhoto`, { method: 'POST', headers, body: form })
  const { ok, result, description } = await answer.json()
  if (!ok) throw new Error(`The sample's bot was refused: ${description}`)
  // The API is given no time, so the message is moved back afterwards. 3000 minutes puts the photo
  // between the talk of the basil and the greeting of 62 minutes ago.
  await operate(
    `update bot_messages set created_at = now() - $2 * interval '1 minute' where id = $1`,
    [result.message_id, ago],
    url,
  )
}
