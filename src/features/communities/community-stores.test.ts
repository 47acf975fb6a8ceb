import { type Answer, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { openDraft } from '@/core/data/form-draft'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../backend/testing'
import {
  confirmSupport,
  joinCommunity,
  leaveCommunity,
  loadCommunities,
  loadCommunity,
  loadPrefs,
  supportReady,
} from './community-store'
import { addPost, deletePost, loadPosts, loadThread } from './posts-store'
import { sendNewest } from './shared/send-newest'

let me: Person
let slug: string
let community: string

async function newCommunity(kind: 'topic' | 'support', name = 'Night owls') {
  slug = `c_${uuidv4().slice(0, 8)}`
  const rules = [{ title: 'Be kind' }, { body: 'no title' }, null]
  const [made] = await operate<{ id: string }>(
    'insert into communities (slug, name, kind, rules) values ($1, $2, $3, $4) returning id',
    [slug, name, kind, JSON.stringify(rules)],
  )
  return made?.id ?? ''
}

beforeEach(async () => {
  me = await newPerson(undefined, 'Zoe')
  await backend.auth.signInWithPassword(me)
  await backend.rpc('accept_terms', { _version: '1' })
})

test('peer support opens with its note, and a community is left as it was joined', async () => {
  community = await newCommunity('support')
  expect(await joinCommunity(community)).toMatchObject({ state: 'failed', message: 'community:support_opt_in' })
  const before = await loadPrefs(me.id)
  expect(before.state === 'ready' && supportReady(before.value)).toBe(false)
  await confirmSupport(me.id)
  const after = await loadPrefs(me.id)
  expect(after.state === 'ready' && supportReady(after.value)).toBe(true)

  expect(await joinCommunity(community)).toMatchObject({ state: 'ready' })
  expect(await loadCommunity(slug, me.id)).toMatchObject({
    value: { community: { rules: [{ title: 'Be kind', body: '' }] }, membership: { role: 'member' }, isMod: false },
  })
  await leaveCommunity(community)
  expect(await loadCommunity(slug, me.id)).toMatchObject({ value: { membership: null } })
  expect(await loadCommunity('nowhere', me.id)).toEqual({ state: 'ready', value: null })
})

test("one's own communities are there behind two hundred others", async () => {
  community = await newCommunity('topic', 'ZZZ last of all')
  await joinCommunity(community)
  await operate(
    `insert into communities (slug, name) select 'many_' || n || '_' || $1, 'A' || n from generate_series(1, 201) n`,
    [uuidv4().slice(0, 8)],
  )
  const list = await loadCommunities(me.id)
  if (list.state !== 'ready') throw new Error(list.state)
  expect(list.value.all.map(({ id }) => id)).toContain(community)
  expect([...list.value.mine.keys()]).toEqual([community])
})

test('a post whose answer got lost never stands there twice, once without and once with a name', async () => {
  community = await newCommunity('topic')
  await joinCommunity(community)
  const draft = openDraft(`wendlow:test:${me.id}`, { title: 'Tea', anon: true })
  await draft.open()
  const post = (id: string, { title, anon }: { title: string; anon: boolean }) =>
    addPost(id, { uid: me.id, community, title, body: '', tag: null, feeling: null, note: '', anon })
  const lost = async (...sent: Parameters<typeof post>): Promise<Answer<{ id: string }>> => {
    await post(...sent)
    return failed('offline')
  }
  const stands = async () => {
    const posts = await loadPosts(community, 'new', 0)
    return posts.state === 'ready' && posts.value.map(({ title, is_anonymous }) => [title, is_anonymous])
  }

  await sendNewest(draft, draft.state().value, { send: lost, withdraw: deletePost })
  await sendNewest(draft, draft.state().value, { send: lost, withdraw: deletePost })
  expect(await stands()).toEqual([['Tea', true]])
  const cut = await sendNewest(draft, draft.change({ anon: false }), {
    send: post,
    withdraw: async () => failed('offline'),
  })
  expect(cut.answer).toMatchObject({ why: 'offline' })
  expect(await stands()).toEqual([['Tea', true]])
  await sendNewest(draft, draft.state().value, { send: lost, withdraw: deletePost })
  expect(await stands()).toEqual([['Tea', false]])
  const { answer } = await sendNewest(draft, draft.change({ anon: true }), { send: post, withdraw: deletePost })
  expect(await stands()).toEqual([['Tea', true]])
  expect(answer.state === 'ready' && (await loadThread(answer.value.id))).toMatchObject({
    value: { post: { mine: true, author: { id: me.id } }, replies: [] },
  })
})
