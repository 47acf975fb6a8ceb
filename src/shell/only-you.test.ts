import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../backend/testing'

/** The app started anew: nothing of its memory is left, only what the phone has stored. */
function launch() {
  jest.resetModules()
  const { backend } = require('@/core/data/backend') as typeof import('@/core/data/backend')
  const outbox = require('@/core/data/outbox') as typeof import('@/core/data/outbox')
  const diary =
    require('@/features/journal/diary/page-actions') as typeof import('@/features/journal/diary/page-actions')
  const pieces = require('@/features/writing/pieces-store') as typeof import('@/features/writing/pieces-store')
  const shares = require('@/features/circles/diary-shares') as typeof import('@/features/circles/diary-shares')
  outbox.registerSender('diary_private', diary.sendPrivate)
  outbox.registerSender('diary_unshare', shares.sendUnshare)
  outbox.registerSender('piece_private', pieces.sendPrivate)
  const chat =
    require('@/features/chat/thread/message-actions') as typeof import('@/features/chat/thread/message-actions')
  const walkie = require('@/features/walkie/walkie-store') as typeof import('@/features/walkie/walkie-store')
  outbox.registerSender('chat_removal', chat.sendRemoval)
  outbox.registerSender('walkie_removal', walkie.sendRemoval)
  return { backend, ...outbox, ...diary, ...shares, unsend: chat.unsend, removeNote: walkie.removeNote }
}

const { fetch } = globalThis
afterEach(() => {
  globalThis.fetch = fetch
})

test('"Only you", pressed on a page and a piece just before the app is closed, holds after the next start', async () => {
  const { client, id, email, password } = await newPerson()
  const date = '2026-03-02'
  await client.from('journal_entries').insert({ user_id: id, date, content: '<p>A walk</p>', is_published: true })
  const shared = { visibility: 'public', published_at: new Date().toISOString() }
  const piece = { user_id: id, kind: 'essay', body: 'The lake froze.', local_date: date, ...shared }
  const { data } = await client.from('writing_pieces').insert(piece).select('id').single()
  const stored = async () => {
    const page = await client.from('journal_entries').select('is_published').eq('user_id', id).single()
    const written = await client.from('writing_pieces').select('visibility').eq('user_id', id).single()
    return [page.data?.is_published, written.data?.visibility]
  }

  const before = launch()
  await before.backend.auth.signInWithPassword({ email, password })
  await before.backend.auth.stopAutoRefresh()
  const { openPage } =
    require('@/features/journal/diary/page-editor') as typeof import('@/features/journal/diary/page-editor')
  const { openPiece } =
    require('@/features/writing/editor/piece-editor') as typeof import('@/features/writing/editor/piece-editor')
  const page = openPage(id, date)
  const writing = openPiece(id, data?.id as string, 'essay')
  await Promise.all([page.open(), writing.open()])
  globalThis.fetch = () => new Promise(() => {})
  void before.toggleShared(page)
  void writing.makePrivate()
  await new Promise((done) => setTimeout(done, 200))
  globalThis.fetch = fetch
  // As long as the app runs, the press itself is what counts.
  await before.flushOutbox(id)
  expect(await stored()).toEqual([true, 'public'])

  const app = launch()
  await app.backend.auth.stopAutoRefresh()
  await app.flushOutbox(id)
  expect([await stored(), await app.outboxOf(id)]).toEqual([[false, 'private'], []])
})

test('"Only you", pressed on a dead line, holds also for whoever signs out before there is an answer', async () => {
  const { client, id, email, password } = await newPerson()
  const date = '2026-03-02'
  await client.from('journal_entries').insert({ user_id: id, date, content: '<p>A walk</p>', is_published: true })
  const app = launch()
  await app.backend.auth.signInWithPassword({ email, password })
  await app.backend.auth.stopAutoRefresh()
  const { openPage } =
    require('@/features/journal/diary/page-editor') as typeof import('@/features/journal/diary/page-editor')
  const page = openPage(id, date)
  await page.open()
  let fail = () => {}
  const failing = new Promise<never>((_, reject) => {
    fail = () => reject(new TypeError('Failed to fetch'))
  })
  globalThis.fetch = (input, init) => (String(input).includes('/rest/') ? failing : fetch(input, init))
  const pressed = app.toggleShared(page)
  await new Promise((done) => setTimeout(done, 200))
  await app.backend.auth.signOut({ scope: 'local' })
  fail()
  await pressed
  globalThis.fetch = fetch

  await app.backend.auth.signInWithPassword({ email, password })
  await app.flushOutbox(id)
  const { data } = await client.from('journal_entries').select('is_published').eq('user_id', id).single()
  expect([data?.is_published, await app.outboxOf(id)]).toEqual([false, []])
})

test.each(['one circle', 'every circle'])(
  'sharing with %s, ended just before the app is closed, has ended',
  async (whom) => {
    const { client, id, email, password } = await newPerson()
    const made = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
    const circle = made.data?.id ?? ''
    await client.from('circle_diary_shares').insert({ user_id: id, circle_id: circle })

    const before = launch()
    await before.backend.auth.signInWithPassword({ email, password })
    await before.backend.auth.stopAutoRefresh()
    globalThis.fetch = () => new Promise(() => {})
    void (whom === 'one circle' ? before.saveDiaryShare(id, circle, false) : before.stopSharingEverywhere(id))
    await new Promise((done) => setTimeout(done, 200))
    globalThis.fetch = fetch

    const app = launch()
    await app.backend.auth.stopAutoRefresh()
    expect(await app.sharingAnywhere(id)).toBe(true)
    await app.flushOutbox(id)
    expect([await app.sharingAnywhere(id), await app.outboxOf(id)]).toEqual([false, []])
  },
)

test('what was deleted for everyone just before the app is closed is gone for them', async () => {
  const { client, id, email, password } = await newPerson()
  const made = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const circle = made.data?.id ?? ''
  const [words, voice] = [uuidv4(), uuidv4()]
  await client.from('circle_messages').insert({ id: words, circle_id: circle, user_id: id, content: 'Oops' })
  const note = { id: voice, circle_id: circle, duration_ms: 900, path: `${circle}/${id}/${voice}.m4a` }
  await client.from('walkie_notes').insert(note)
  const left = async () => {
    const said = await client.from('circle_messages').select('id').eq('id', words).is('deleted_at', null)
    return [said.data?.length, (await client.from('walkie_notes').select('id').eq('id', voice)).data?.length]
  }

  const before = launch()
  await before.backend.auth.signInWithPassword({ email, password })
  await before.backend.auth.stopAutoRefresh()
  globalThis.fetch = () => new Promise(() => {})
  void before.unsend({ uid: id, kind: 'circle', id: circle, channelId: null }, words)
  void before.removeNote(id, { kind: 'circle', id: circle }, voice)
  await new Promise((done) => setTimeout(done, 200))
  globalThis.fetch = fetch

  const app = launch()
  await app.backend.auth.stopAutoRefresh()
  expect(await left()).toEqual([1, 1])
  await app.flushOutbox(id)
  expect([await left(), await app.outboxOf(id)]).toEqual([[0, 0], []])
})
