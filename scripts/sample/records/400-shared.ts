import { newPerson, operate, type Person } from '../../../backend/testing.ts'
import type { Fill } from '../all-records.ts'
import { must } from '../writing.ts'

type Writer = {
  name: string
  pages: { text: string; mood: string; ago: number }[]
  thoughts: { text: string; ago: number; nameless?: true }[]
}

const WRITERS: Writer[] = [
  {
    name: 'Inés Barrera',
    pages: [
      {
        text: '<p>The first frost on the allotment. The beans are done, the kale looks pleased with itself.</p><p>I drank my tea standing up, because the bench was white.</p>',
        mood: 'calm',
        ago: 1,
      },
      {
        text: '<p>Three letters answered, and one that I had been afraid of. It took four minutes.</p>',
        mood: 'proud',
        ago: 5,
      },
    ],
    thoughts: [{ text: 'Every drawer has one key that opens nothing, and nobody throws it away.', ago: 2 }],
  },
  {
    name: 'Tomasz Zieliński',
    pages: [
      { text: '<p>Night shift over. The city at five smells of bread and wet leaves.</p>', mood: 'tired', ago: 2 },
    ],
    thoughts: [
      { text: 'Learned to say "no, thank you" without three sentences after it.', ago: 1 },
      { text: 'Some days I only get as far as the kitchen. Today the kitchen was enough.', ago: 3, nameless: true },
    ],
  },
]

const COMMUNITIES = [
  {
    slug: 'slow_mornings',
    name: 'Slow mornings',
    about: 'For those who begin the day before it begins with them.',
    kind: 'topic',
    tags: ['Tea', 'Walks', 'Before work'],
    posts: [
      {
        title: 'Tea without milk, a defence',
        body: 'It tastes of tea. I rest my case.',
        answers: ['Lemon, then?', 'Never with my grandmother in the room.'],
      },
      { title: 'What do you do in the first ten minutes?', body: '', answers: [] },
    ],
  },
  {
    slug: 'heavy_days',
    name: 'Heavy days',
    about: 'Peer support. Nobody here is a professional, and everybody listens.',
    kind: 'support',
    tags: [],
    posts: [
      {
        title: 'The evenings are the hard part',
        body: 'It gets quiet, and then it gets loud.',
        answers: ['I know that quiet. I am here.'],
      },
    ],
  },
]

/** Shared pages and thoughts of people with open accounts, with what they answered, and two communities. */
export const fill: Fill = async (me, days) => {
  const { supabaseUrl: url } = me.client as unknown as { supabaseUrl: string }
  const people: Person[] = []
  for (const { name, pages, thoughts } of WRITERS) {
    const person = await newPerson(url, name)
    people.push(person)
    must(await person.client.rpc('accept_terms', { _version: '1' }))
    must(await person.client.from('users').update({ is_private: false }).eq('id', person.id))
    const confirmed = { support_ok: true, age_confirmed_at: new Date().toISOString() }
    must(await person.client.from('community_prefs').insert(confirmed))
    for (const { text, mood, ago } of pages) {
      if (!days.at(-1 - ago)) continue
      const row = { user_id: person.id, date: days.at(-1 - ago), content: text, mood, is_published: true }
      must(await person.client.from('journal_entries').insert(row))
    }
    for (const { text, ago, nameless } of thoughts) {
      const row = { content: text, is_anonymous: nameless ?? false }
      const made = must(await person.client.from('thoughts').insert(row).select('id').single())
      await operate(
        'update thoughts set created_at = now() - make_interval(days => $2) where id = $1',
        [made?.id, ago],
        url,
      )
    }
    await operate(
      "update journal_entries set shared_at = date::timestamptz + interval '19 hours' where user_id = $1 and date < current_date",
      [person.id],
      url,
    )
  }

  const [ines, tomasz] = people as [Person, Person]
  must(await me.client.rpc('accept_terms', { _version: '1' }))
  must(await me.client.from('community_prefs').insert({ support_ok: true, age_confirmed_at: new Date().toISOString() }))
  // Another sample person at the same backend gets communities of their own.
  const taken = await operate('select from communities where slug = $1', [COMMUNITIES[0]?.slug], url)
  const end = taken.length > 0 ? `_${me.id.slice(0, 8)}` : ''
  for (const { tags, posts, ...community } of COMMUNITIES) {
    const [made] = await operate<{ id: string }>(
      `insert into communities (slug, name, about, kind, rules)
       values ($1, $2, $3, $4, '[{"title": "Be kind", "body": "Speak of yourself, and ask before you advise."}]') returning id`,
      [community.slug + end, community.name, community.about, community.kind],
      url,
    )
    const community_id = made?.id
    await operate(
      `insert into community_members (community_id, user_id, role, last_read_at)
       select $1, who, case who when $2 then 'owner' when $4 then $5 else 'member' end, now() - interval '2 days'
       from unnest(array[$2, $3, $4]::uuid[]) who`,
      [community_id, ines.id, tomasz.id, me.id, community.kind === 'topic' ? 'moderator' : 'member'],
      url,
    )
    await operate(
      'insert into community_flairs (community_id, name, position) select $1, name, place - 1 from unnest($2::text[]) with ordinality tag (name, place)',
      [community_id, tags],
      url,
    )
    for (const [at, { title, body, answers }] of posts.entries()) {
      const writer = at === 0 ? ines : me
      const row = {
        community_id,
        author_id: writer.id,
        title,
        body,
        feeling: community.kind === 'support' ? 'down' : null,
      }
      const post = must(await writer.client.from('community_posts').insert(row).select('id').single())
      for (const [place, answer] of answers.entries()) {
        const from = place % 2 === 0 ? tomasz : me
        const reply = { post_id: post?.id, community_id, author_id: from.id, body: answer }
        must(await from.client.from('community_replies').insert(reply))
      }
    }
    if (community.kind !== 'topic') continue
    const waiting = { community_id, author_id: tomasz.id, title: 'Is half past ten a morning?', is_anonymous: true }
    const held = must(await tomasz.client.from('community_posts').insert(waiting).select('id').single())
    await operate(
      "update community_posts set status = 'held', hold_reason = 'first_post' where id = $1",
      [held?.id],
      url,
    )
  }

  const page = must(
    await me.client
      .from('journal_entries')
      .select('id')
      .eq('user_id', ines.id)
      .order('date', { ascending: false })
      .limit(1),
  )?.[0]
  if (!page) return
  must(await me.client.from('entry_reactions').insert({ entry_id: page.id, kind: 'felt' }))
  must(
    await me.client
      .from('entry_comments')
      .insert({ entry_id: page.id, body: 'Kale always looks pleased with itself.' }),
  )
}
