import { deepEqual } from 'node:assert/strict'
import { operate, type Person } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

const urlOf = (person: Person) => (person.client as unknown as { supabaseUrl: string }).supabaseUrl

/** A community with these members, the first of whom looks after it. */
async function community(kind: 'topic' | 'support', [owner, ...members]: Person[]) {
  if (!owner) throw new Error('nobody')
  const slug = `${kind}_${owner.id.slice(0, 8)}`
  await operate(
    `with made as (insert into communities (slug, name, kind) values ($1, $2, $3) returning id)
     insert into community_members (community_id, user_id, role)
     select made.id, who, case who when $4 then 'owner' else 'member' end from made, unnest($5::uuid[]) who`,
    [slug, 'Night owls', kind, owner.id, [owner, ...members].map(({ id }) => id)],
    urlOf(owner),
  )
  for (const { client } of [owner, ...members]) await client.rpc('accept_terms', { _version: '1' })
  return slug
}

journey('Nobody learns who posted as a member, also after a lost answer and across a block', async (ada) => {
  const [ben, eve] = [await ada.another('Ben'), await ada.another('Eve')]
  const slug = await community('topic', [ben.person, ada.person, eve.person])
  await ada.open(`/community/${slug}/new`)
  await ada.write('A title that says what it is about', 'Awake at three')
  await ada.loseAnswer(/community_posts/)
  await ada.press(/^Post$/)
  await ada.see('Not posted. Your words are safe here. Try again.')
  await ada.write('A title that says what it is about', 'Awake at four')
  await ada.press('Post as a member')
  await ada.press(/^Post$/)
  await ada.see('“Awake at three” was taken back, so that nobody finds it with your name.')
  await ada.see('You, as a member')
  await ada.see('Your replies here are as a member, like your post.')
  const path = new URL(ada.page.url()).pathname

  const blocked = await eve.person.client
    .from('blocks')
    .insert({ blocker_id: eve.person.id, blocked_id: ada.person.id })
  if (blocked.error) throw new Error(blocked.error.message)
  await eve.open(path)
  await eve.see('A member')
  await eve.press('I hear you')
  await eve.write('Write a reply', 'Me too')
  await eve.press(/^Send$/)
  await eve.see('Me too')

  await ben.open(path)
  // Left while it is written, it is found as it was pressed.
  const release = await holdRequests(ben, /community_follows\?on_conflict/)
  await ben.press(/^Follow$/)
  await ben.press('Back')
  await ben.press('Awake at four')
  await ben.see(/^Following$/)
  release()
  await settled(ben.page)
  await ben.see(/^Following$/)
  await ben.press('Reply to Eve')
  await ben.see('Replying to Eve')
  await ben.write('Write a reply', 'And me')
  // It is seen at every moment, or it would be written again: in its field until it stands in the list.
  const list = /rpc\/community_replies_for/
  const listed = await holdAnswer(ben, list)
  const asked = ben.page.waitForRequest(list)
  await ben.press(/^Send$/)
  await asked
  const field = ben.page.getByPlaceholder('Write a reply')
  deepEqual([await field.inputValue(), await field.isEditable()], ['And me', false])
  await listed()
  await ben.page.waitForFunction(() => !document.querySelector('textarea')?.value)
  await ben.see('And me')
  // The list of posts below this page has it before.
  const below = ben.page.waitForResponse(/rpc\/community_posts_for/)
  await ben.page.route(list, (route) => below.then(() => route.abort()))
  await ben.write('Write a reply', 'Good night')
  await ben.press(/^Send$/)
  await ben.see(/^It's sent/)
  await ada.open(path)
  await ada.see('And me')
  await ada.write('Write a reply', 'Tea helps')
  await ada.press(/^Send$/)
  await ada.see('Tea helps')
  await eve.open(path)
  await eve.see('Tea helps')

  // Words that have arrived without an answer aren't in the field any more: the next ones would take them back.
  await eve.write('Write a reply', 'Or milk')
  await eve.loseAnswer(/community_replies/)
  await eve.press(/^Send$/)
  await eve.see('Not sent. Your words are safe here. Try again.')
  await eve.open(path)
  await eve.see('Or milk')
  await eve.page.waitForFunction(() => !document.querySelector('textarea')?.value)
  await eve.write('Write a reply', 'With honey')
  await eve.press(/^Send$/)
  await eve.see('With honey')
  await eve.see('Or milk')

  const { client } = eve.person
  const told = await Promise.all([
    client.rpc('community_posts_by_id', { _ids: [path.split('/').at(-1) as string] }),
    client.rpc('community_replies_for', { _post: path.split('/').at(-1) as string }),
    client.from('community_posts').select('*'),
    client.from('community_reactions').select('*'),
    client.from('notifications').select('*'),
  ])
  if (told[0].data?.length !== 1) throw new Error(`one post: ${JSON.stringify(told[0])}`)
  if (JSON.stringify(told.map(({ data }) => data)).includes(ada.person.id)) throw new Error('it tells who it was')
})

journey('Whom one reports instead of answering them is answered by nothing that is written then', async (ben) => {
  const eve = await ben.another('Eve')
  const slug = await community('topic', [ben.person, eve.person])
  const { client, id } = eve.person
  const { data: place } = await client.from('communities').select('id').eq('slug', slug).single()
  const by = { community_id: place?.id ?? '', author_id: id }
  const { data: post } = await client
    .from('community_posts')
    .insert({ ...by, title: 'Awake at four' })
    .select('id')
    .single()
  await client.from('community_replies').insert({ ...by, post_id: post?.id ?? '', body: 'Nobody cares' })

  await ben.open(`/community/post/${post?.id}`)
  await ben.press('Reply to Eve')
  await ben.see('Replying to Eve')
  await ben.press('Reply menu, Eve')
  await ben.press('Report this reply')
  await ben.press(/^Spam or scam/)
  await ben.page.getByRole('dialog').getByRole('button', { name: 'Report', exact: true }).click()
  await ben.press('Done')
  await ben.page.getByText('Replying to Eve').waitFor({ state: 'detached' })
  await ben.write('Write a reply', 'Sleep well')
  await ben.press(/^Send$/)
  const stored = 'select parent_id from community_replies where author_id = $1'
  const sent = await until(
    () => operate(stored, [ben.person.id], urlOf(ben.person)),
    ({ length }) => length > 0,
  )
  deepEqual(sent, [{ parent_id: null }])

  // What he says on another phone as a member would be known for his by a name on the next words here, also on those begun before.
  await ben.write('Write a reply', 'Nobody sl')
  await untilKept(ben.page, 'Nobody sl')
  const nameless = { post_id: post?.id ?? '', body: 'I am up, too', is_anonymous: true }
  await ben.person.client.from('community_replies').insert({ ...by, author_id: ben.person.id, ...nameless })
  await ben.open(`/community/post/${post?.id}`)
  await ben.see('I am up, too')
  await ben.see(/^Others see “A member”/)
  // Nor by one on the same words, once he has deleted them to correct them.
  await ben.press('Reply menu, You, as a member')
  await ben.press('Delete my reply')
  await ben.page.getByText('I am up, too').waitFor({ state: 'detached' })
  await ben.see(/^Others see “A member”/)
  // Whoever chooses their name has it, however often they begin anew.
  await ben.press('Post as a member')
  for (const words of ['It is', '', 'It is me']) await ben.write('Write a reply', words)
  await ben.press(/^Send$/)
  const named = 'select is_anonymous from community_replies where author_id = $1 and body = $2'
  deepEqual(
    await until(
      () => operate(named, [ben.person.id, 'It is me'], urlOf(ben.person)),
      ({ length }) => length > 0,
    ),
    [{ is_anonymous: false }],
  )
})

journey('Whoever writes of a crisis finds help, and their post stands there once', async (ada) => {
  const ben = await ada.another('Ben')
  const slug = await community('support', [ben.person, ada.person])
  const url = urlOf(ada.person)
  await operate(
    "insert into safety_keywords (word, category) values ('no way out', 'crisis_signal') on conflict do nothing",
    [],
    url,
  )
  // She has read the note of peer support.
  await operate(
    `insert into community_prefs (user_id, support_ok, age_confirmed_at) values ($1, true, now())
     on conflict (user_id) do update set support_ok = true, age_confirmed_at = now()`,
    [ada.person.id],
    url,
  )
  await ada.open(`/community/${slug}/new`)
  await ada.write('A title that says what it is about', 'A long night')
  await ada.write('Say as much or as little as you like', 'I see no way out')
  await ada.see('Pick how you feel. It helps people know how to answer.')
  await ada.press(/Down/)
  await ada.loseAnswer(/community_posts/)
  await ada.press(/^Post$/)
  await ada.see('Not posted. Your words are safe here. Try again.')
  await ada.press(/^Post$/)
  await ada.see('Thank you for saying this')
  await ada.press('Back to my post')
  await ada.see('I see no way out')

  const mine = await ben.person.client.from('community_posts').select('title, crisis_signal')
  if (JSON.stringify(mine.data) !== '[{"title":"A long night","crisis_signal":true}]')
    throw new Error(JSON.stringify(mine))
  const path = new URL(ada.page.url()).pathname
  // Also whoever has left by the time that their words are stored.
  await ada.write('Write something kind', 'Still no way out')
  const sent = await holdAnswer(ada, /rest\/v1\/community_replies/)
  await ada.press(/^Send$/)
  await ada.press('Back')
  await ada.see('Write a post')
  await sent()
  await ada.see('Thank you for saying this')
  await ada.page.keyboard.press('Escape')
  await ada.page.getByRole('dialog').waitFor({ state: 'detached' })
  // And whoever was told that nothing was posted, though it was.
  await ada.press('Write a post')
  await ada.write('A title that says what it is about', 'Another night')
  await ada.write('Say as much or as little as you like', 'There is no way out')
  await ada.press(/Down/)
  await ada.loseAnswer(/community_posts/)
  await ada.press(/^Post$/)
  await ada.see('Not posted. Your words are safe here. Try again.')
  await ada.press('Back')
  await ada.see('Thank you for saying this')
  await ben.open(path)
  await ben.press('Sending care')
  const closed = await holdAnswer(ben, /community_mod_action/)
  await ben.press('Post menu')
  await ben.press('Close replies')
  await ben.page.keyboard.press('Escape')
  await ben.page.getByRole('dialog').waitFor({ state: 'detached' })
  await ben.press('Post menu')
  await ben.page.getByRole('button', { name: 'Close replies' }).and(ben.page.locator('[aria-busy=true]')).waitFor()
  await closed()
  // The menu that is open knows it by then.
  await ben.see('Open replies')
})
