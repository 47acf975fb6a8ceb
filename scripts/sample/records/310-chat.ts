/*
 * Fills two circles and four private chats with dated messages, replies and reactions. One local
 * writer takes each list of lines, inserts them in order and remembers the new ids, so that a
 * later line can answer an earlier one. The extra channel and each private chat have to exist
 * before their lines are written. Read marks come after the messages they cover, and the settings
 * for a pinned and an archived chat come last.
 */
import { operate } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

/** Who says what, how many minutes ago, with its reactions. "me" is the sample person. */
type Line = [who: string, minutesAgo: number, content: string, more?: Partial<Said>]
/**
 * reply is a position in the same list, counted from 0. It has to point at an earlier line, as
 * only those have an id by then.
 */
type Said = { reply: number; reactions: Record<string, string>; media: string; channel: string; pinned: boolean }

const DAY = 1440

/**
 * A line put in above a quoted one shifts the replies: reply 7 means the rain question, the eighth
 * entry. The list is in order of insertion, not of time, so the two lines for plans stand last
 * though they are older than the three before them.
 */
const CREW: Line[] = [
  [
    'Sara Malik',
    5 * DAY,
    'New shoes arrived. No more excuses from me.',
    { reactions: { me: '🎉', 'Yusuf Rahman': '🔥' } },
  ],
  [
    'Daniel Okonkwo',
    5 * DAY - 4,
    'You said that about the last pair 😄',
    { reply: 0, reactions: { 'Sara Malik': '😂', me: '😂' } },
  ],
  [
    'me',
    5 * DAY - 9,
    'Saturday, eight o’clock, the bridge by the mill? Bring something warm to drink.',
    { pinned: true },
  ],
  ['Yusuf Rahman', 5 * DAY - 30, "I'm in."],
  [
    'Sara Malik',
    2 * DAY,
    'That was the best walk in weeks. The fog over the river!',
    { reactions: { me: '❤️', 'Daniel Okonkwo': '❤️' } },
  ],
  ['Sara Malik', 2 * DAY - 1, 'And Daniel carried all the cups home.'],
  ['Daniel Okonkwo', 2 * DAY - 6, '💪'],
  ['me', DAY + 40, 'Rain tomorrow. Anyone still going?'],
  ['Yusuf Rahman', DAY + 12, 'There is no bad weather, only a forgotten umbrella. Mine, usually.', { reply: 7 }],
  ['Daniel Okonkwo', 55, 'Out and back already, twenty-five minutes. The dog wanted more, I did not.'],
  ['Sara Malik', 34, '', { media: 'sticker:noto:1f602' }],
  ['Sara Malik', 33, '@{me} are you coming past my door around six?'],
  [
    'Yusuf Rahman',
    400,
    'The path by the canal is closed until Thursday, so we start at the school.',
    { channel: 'plans' },
  ],
  ['Daniel Okonkwo', 390, 'Good to know, thank you.', { channel: 'plans' }],
]
const READERS: Line[] = [
  ['Grace Adeyemi', 3 * DAY, 'Chapter six. I had to put it down and look out of the window for a while.'],
  ['me', 3 * DAY - 50, 'The letter?', { reply: 0 }],
  ['Grace Adeyemi', 3 * DAY - 52, 'The letter.', { reactions: { me: '😮' } }],
  ['Maria-Magdalena Featherstonehaugh', 300, 'Nobody tell me anything, I am two chapters behind!'],
]
const SARA: Line[] = [
  ['Sara Malik', 6 * DAY, 'Did you get home all right?'],
  ['me', 6 * DAY - 3, 'Yes, soaked and happy. Thank you for the scarf, I will bring it back on Saturday.'],
  ['Sara Malik', 6 * DAY - 5, 'Keep it, it suits you better.', { reactions: { me: '❤️' } }],
  ['me', DAY, 'How did the talk with your boss go?'],
  [
    'Sara Malik',
    DAY - 61,
    'Better than I feared. I get Fridays off from March on, and I nearly cried in the lift. Can I tell you all of it later?',
    { reply: 3 },
  ],
  ['me', DAY - 65, 'All of it, please.', { reactions: { 'Sara Malik': '🙏' } }],
  ['Sara Malik', 18, 'Tea at mine on Sunday?'],
  ['Sara Malik', 17, 'I baked. It is not pretty, but it is a cake.'],
]

const GRACE: Line[] = [
  ['me', 4 * DAY, 'The recipe, as promised. More lemon than you think.'],
  ['Grace Adeyemi', 4 * DAY - 30, 'Made it twice already 🍋'],
]
const DANIEL: Line[] = [
  ['Daniel Okonkwo', 9 * DAY, 'Can I borrow your drill this weekend?'],
  ['me', 9 * DAY - 8, 'It is by the door, just take it.'],
]
const YUSUF: Line[] = [['Yusuf Rahman', 40 * DAY, 'Sent you the photos from the lake.']]

/** What the sample person's circles say, with one more channel and a pinned message, and chats with friends. */
export const fill: Fill = async (me) => {
  // The client's public type does not show its URL, hence the detour through unknown.
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const run = <T>(sql: string, params: unknown[]) => operate<T>(sql, params, url)
  // Includes the person too. Without distinct, somebody who shares two circles with them would
  // come twice.
  const people = await run<{ id: string; name: string }>(
    `select distinct a.id, a.display_name as name from circle_members m join accounts a on a.id = m.user_id
     where m.circle_id in (select circle_id from circle_members where user_id = $1)`,
    [me.id],
  )
  // A name nobody carries gives undefined. JSON leaves that out, yet write still lists the column,
  // so the row would ask for a null user_id.
  const idOf = (name: string) => (name === 'me' ? me.id : people.find((person) => person.name === name)?.id)
  const [self] = await run<{ username: string }>('select username from accounts where id = $1', [me.id])

  // Uses channels, which is declared further down, so no line with a channel may be written before
  // that map exists. The lines must go in one by one, because a reply needs the id of a row
  // already stored.
  const write = async (table: 'messages' | 'circle_messages', key: string, chat: string, lines: Line[]) => {
    const ids: string[] = []
    for (const [who, ago, content, { reply, media, channel, pinned, reactions = {} } = {}] of lines) {
      // A reply of 0 is a real position, hence the test against undefined. Empty content becomes
      // null, as with the sticker, and only the first {me} is replaced. 34 minutes ago is now less
      // 2,040,000 milliseconds.
      const row = {
        [key]: chat,
        user_id: idOf(who),
        content: content.replace('{me}', self?.username ?? '') || null,
        media_url: media ?? null,
        reply_to_message_id: reply === undefined ? null : ids[reply],
        created_at: new Date(Date.now() - ago * 60_000).toISOString(),
        ...(table === 'circle_messages' && {
          channel_id: channel ? channels.get(channel) : null,
          pinned_at: pinned ? new Date().toISOString() : null,
        }),
      }
      // One list serves both insert and select, so their orders cannot drift apart. Columns it
      // does not name keep the table's defaults instead of the nulls from jsonb_populate_record.
      const columns = Object.keys(row).join()
      const [said] = await run<{ id: string }>(
        `insert into ${table} (${columns}) select ${columns} from jsonb_populate_record(null::${table}, $1) returning id`,
        [JSON.stringify(row)],
      )
      const id = said?.id ?? ''
      ids.push(id)
      const reacted = table === 'messages' ? 'message_emoji_reactions' : 'circle_message_reactions'
      for (const [name, emoji] of Object.entries(reactions)) {
        await run(`insert into ${reacted} (message_id, user_id, emoji) values ($1, $2, $3)`, [id, idOf(name), emoji])
      }
    }
  }

  const circles = await run<{ id: string; name: string }>(
    'select id, name from circles where id in (select circle_id from circle_members where user_id = $1)',
    [me.id],
  )
  const crew = circles.find(({ name }) => name === 'Morning crew')?.id ?? ''
  const readers = circles.find(({ name }) => name === 'The Wednesday readers')?.id ?? ''
  const topic = 'What we are going to do, and when'
  // Made before the crew's lines, since two of them look up its id under the name plans.
  const plans = await me.client.rpc('create_circle_channel', { _circle: crew, _name: 'plans', _topic: topic })
  const channels = new Map([['plans', must(plans) as unknown as string]])
  await write('circle_messages', 'circle_id', crew, CREW)
  await write('circle_messages', 'circle_id', readers, READERS)
  // Read up to yesterday.
  const since = new Date(Date.now() - DAY * 60_000).toISOString()
  // The mark lies 1440 minutes back. The umbrella line, 1452 minutes old, falls before it; the
  // five crew lines that are 400 minutes old or younger come after.
  for (const _circle of [crew, readers]) must(await me.client.rpc('mark_circle_read', { _circle, _until: since }))

  const talks = new Map<string, string>()
  for (const [name, lines] of Object.entries({
    'Sara Malik': SARA,
    'Grace Adeyemi': GRACE,
    'Daniel Okonkwo': DANIEL,
    'Yusuf Rahman': YUSUF,
  })) {
    const [chat] = await run<{ id: string }>('select private.open_chat($1, $2) as id', [me.id, idOf(name)])
    const id = chat?.id ?? ''
    talks.set(name, id)
    await write('messages', 'conversation_id', id, lines)
    must(await me.client.rpc('mark_conversation_read', { c_id: id, _until: since }))
  }
  // Up to here the friend has read as well.
  await run('update conversation_members set last_read_at = now() where (conversation_id, user_id) = ($1, $2)', [
    talks.get('Sara Malik'),
    idOf('Sara Malik'),
  ])
  const now = new Date().toISOString()
  // Both rows name the same columns, with null for the state not meant, so that they fit into a
  // single insert.
  const listed = [
    { kind: 'dm', target_id: talks.get('Grace Adeyemi'), pinned_at: now, archived_at: null },
    { kind: 'dm', target_id: talks.get('Yusuf Rahman'), pinned_at: null, archived_at: now },
  ]
  must(await me.client.from('chat_list_prefs').insert(listed.map((row) => ({ ...row, user_id: me.id }))))
}
