import { type Answer, failed } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { hasRead } from '@/core/data/changed'
import { writeDraft } from '@/core/data/drafts'
import { failureWords } from '@/core/data/failure-words'
import { openDraft } from '@/core/data/form-draft'
import { uuidv4 } from '@/core/ids'
import { appoint, passSecondStep } from '../../../backend/schema/trial/staff'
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
import { createCommunity } from './list/list-store'
import { logWords } from './moderation/log-words'
import { loadHeldWords, loadLog, loadQueue, modAction, saveSettings } from './moderation/moderation-store'
import { addPost, loadPosts, loadThread } from './posts-store'

const realFetch = globalThis.fetch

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

describe('a post whose answer got lost', () => {
  type Words = { title: string; anon: boolean }
  const post = (id: string, { title, anon }: Words) =>
    addPost(id, { uid: me.id, community, title, body: '', tag: null, feeling: null, note: '', anon })
  const lost = async (words: Words, id: string): Promise<Answer<{ id: string }>> => {
    await post(id, words)
    return failed('offline')
  }
  const send = (words: Words, id: string) => post(id, words)
  const stands = async () => {
    const posts = await loadPosts(community, 'new', 0)
    return posts.state === 'ready' && posts.value.map(({ title, is_anonymous }) => [title, is_anonymous]).sort()
  }
  /** The form as an app that was opened anew finds it. */
  const opened = async () => {
    const draft = openDraft(`wendlow:test:${me.id}`, { title: '', anon: false }, 'community_posts', true)
    await draft.open()
    return draft
  }
  beforeEach(async () => {
    community = await newCommunity('topic')
    await joinCommunity(community)
  })

  test('never stands there twice, once with a name and once without', async () => {
    const draft = await opened()
    draft.change({ title: 'Tea' })
    await draft.save(lost)
    expect(await stands()).toEqual([['Tea', false]])

    // Also after the list was read: the name is what must go.
    hasRead('community_posts')
    draft.change({ anon: true })
    const spy = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      if (init?.method === 'PATCH') throw new TypeError('fetch failed')
      return realFetch(input, init)
    })
    const cut = await draft.save(send)
    spy.mockRestore()
    expect(cut.state === 'failed' && failureWords(cut, 'Not posted.')).toMatch(/couldn't be taken back/)
    expect(await stands()).toEqual([['Tea', false]])

    await draft.save(lost)
    expect(await stands()).toEqual([['Tea', true]])
    await draft.save(lost)
    draft.change({ anon: false })
    const answer = await draft.save(send)
    expect(await stands()).toEqual([['Tea', false]])
    expect(answer.state === 'ready' && (await loadThread(answer.value.id))).toMatchObject({
      value: { post: { mine: true, author: { id: me.id } }, replies: [] },
    })
    expect(draft.state().value.title).toBe('')
  })

  test('is withdrawn also by an app that was opened anew, if it had a name', async () => {
    const id = uuidv4()
    await writeDraft(`wendlow:test:${me.id}`, { title: 'Tea', anon: true, draftId: id, draftTried: 'of other words' })
    await backend.from('community_posts').insert({ id, community_id: community, author_id: me.id, title: 'Tea' })
    const draft = await opened()
    await draft.save(send)
    expect(await stands()).toEqual([['Tea', true]])
  })

  test('goes on without its name, if that was wanted offline, and takes nothing that is written by now for itself', async () => {
    const first = await opened()
    first.change({ title: 'Tea' })
    await first.save(lost)
    const draft = await opened()
    draft.change({ anon: true })
    const spy = jest.spyOn(globalThis, 'fetch').mockRejectedValue(new TypeError('fetch failed'))
    await draft.save(send)
    spy.mockRestore()
    hasRead('community_posts')
    draft.change({ title: 'Milk' })
    // The first one arrives at last, and nobody hears of it.
    const losing = jest.spyOn(globalThis, 'fetch').mockImplementation(async (input, init) => {
      const answer = await realFetch(input, init)
      if (init?.method === 'POST' && answer.ok) throw new TypeError('fetch failed')
      return answer
    })
    await draft.save(send)
    losing.mockRestore()
    expect(await stands()).toEqual([['Tea', true]])
    const next = await opened()
    await new Promise((done) => setTimeout(done, 200))
    await next.save(send)
    expect(await stands()).toEqual([
      ['Milk', true],
      ['Tea', true],
    ])
  })

  test('stays beside the next one, once one has seen it', async () => {
    const draft = await opened()
    draft.change({ title: 'Tea' })
    await draft.save(lost)
    hasRead('community_posts')
    draft.change({ title: 'Milk' })
    await draft.save(send)
    expect(await stands()).toEqual([
      ['Milk', false],
      ['Tea', false],
    ])
  })
})

test('moderators see who waits and what was done, and change only what they changed', async () => {
  community = await newCommunity('topic')
  const tom = await newPerson(undefined, 'Tom')
  await operate(
    "insert into community_members (community_id, user_id, role) values ($1, $2, 'owner'), ($1, $3, 'member')",
    [community, me.id, tom.id],
  )
  await tom.client.rpc('accept_terms', { _version: '1' })
  const row = { community_id: community, title: 'Hello', is_anonymous: true }
  const { data: post } = await tom.client.from('community_posts').insert(row).select('id').single()
  await operate("update community_posts set status = 'held', hold_reason = 'first_post' where id = $1", [post?.id])

  const waiting = {
    type: 'post',
    title: 'Hello',
    author: { id: tom.id },
    is_anonymous: true,
    hold_reason: 'first_post',
  }
  expect(await loadQueue(community)).toMatchObject({ value: [waiting] })
  const remove = { action: 'remove', type: 'post', id: post?.id ?? '' } as const
  expect(await modAction(community, remove)).toMatchObject({ message: 'community:reason_required' })
  expect(await modAction(community, { ...remove, reason: 'Off topic' })).toMatchObject({ state: 'ready' })
  expect(await loadQueue(community)).toEqual({ state: 'ready', value: [] })

  const rules = [{ title: 'Be kind', body: '' }]
  await me.client.rpc('update_community', { _cid: community, _patch: { rules } })
  await me.client.rpc('set_community_keywords', { _cid: community, _words: ['lost'] })
  const typed = {
    words: 'Sad, sad\nX, hopeless',
    rules: [
      { title: 'Whisper', body: '' },
      { title: ' ', body: 'none' },
    ],
    slow_mode_s: 60,
  }
  const began = { words: '', slow_mode_s: 0 }
  // Another moderator has written rules and a word since.
  expect(await saveSettings(community, typed, [{ ...began, rules: [] }])).toMatchObject({ why: 'newer' })
  await saveSettings(community, typed, [{ ...began, rules }])
  expect(await loadHeldWords(community)).toEqual({ state: 'ready', value: 'hopeless, lost, sad' })
  expect(await loadCommunity(slug, me.id)).toMatchObject({
    value: { community: { name: 'Night owls', rules: [{ title: 'Whisper' }], slow_mode_s: 60 }, isMod: true },
  })
  const log = await loadLog(community)
  expect(log.state === 'ready' && log.value.map((line) => logWords(line, me.id))).toEqual([
    'You changed settings: held words',
    'You changed settings: rules, slow mode',
    'You changed settings: held words',
    'You changed settings: rules',
    'You removed a post',
  ])

  await backend.auth.signInWithPassword(tom)
  expect([await loadQueue(community), await loadLog(community)]).toMatchObject([{ value: [] }, { value: [] }])
  expect(await saveSettings(community, { about: 'Mine' }, [{ about: '' }])).toMatchObject({
    message: 'community:not_allowed',
  })
})

test('a community whose answer was lost is made once, also with a long text about it', async () => {
  await appoint(me, 'owner')
  await passSecondStep({ ...me, client: backend })
  const about = 'A long line about it, (with "signs", of its own). '.repeat(9)
  const made = { slug: `c_${uuidv4().slice(0, 8)}`, name: 'Night owls', about, kind: 'topic' as const, niche: '' }
  expect(await createCommunity(me.id, made)).toMatchObject({ state: 'ready' })
  expect(await createCommunity(me.id, made)).toMatchObject({ state: 'ready' })
  expect(await createCommunity(me.id, { ...made, name: 'Others' })).toMatchObject({ state: 'failed', why: 'taken' })
})
