import { backend } from '@/core/data/backend'
import { flushOutbox, outboxOf, queueWrite, registerSender } from '@/core/data/outbox'
import { uuidv4 } from '@/core/ids'
import { toast } from '@/ui/motion/toast'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { sayNote, sendNote, TERMS } from './sending'
import { pathOf, type WalkiePlace } from './walkie-rules'
import { loadNotes, removeNote } from './walkie-store'

const VOICE = `data:audio/mp4;base64,${btoa('voice')}`

let me: Person
let host: Person
let place: WalkiePlace
beforeEach(async () => {
  ;[me, host] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const made = await host.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  place = { kind: 'circle', id: made.data?.id ?? '' }
  await me.client.rpc('join_circle', { code: made.data?.join_code ?? '' })
  registerSender('walkie_note', sendNote)
})

const notes = async () => {
  const loaded = await loadNotes(place)
  return loaded.state === 'ready' ? loaded.value.map(({ durationMs }) => durationMs) : loaded
}
const filesOf = async () =>
  (
    await operate('select name from storage.objects where bucket_id = $1 and name like $2', [
      'walkie-notes',
      `${place.id}/%`,
    ])
  ).length

/** Also what an earlier pass has only just left. */
async function allSent() {
  await flushOutbox(me.id)
  for (let tries = 0; tries < 50 && (await outboxOf(me.id)).length > 0; tries++)
    await new Promise((done) => setTimeout(done, 100))
}

/** Lets the next requests to a path go wrong, before or after they have arrived. */
function disturb(path: RegExp, times: number, how: 'lost answer' | 'no network' | Response) {
  const real = globalThis.fetch
  globalThis.fetch = async (input, init) => {
    const url = input instanceof Request ? input.url : String(input)
    if (times === 0 || !path.test(url) || (init?.method ?? 'GET') === 'GET') return real(input, init)
    times -= 1
    if (how instanceof Response) return how.clone()
    if (how === 'lost answer') await real(input, init)
    throw new TypeError('Failed to fetch')
  }
  return () => {
    globalThis.fetch = real
  }
}

test.each([
  ['the answer to its file is lost', /storage/, 'lost answer'],
  ['the answer to the note is lost', /walkie_notes/, 'lost answer'],
  ['there is no network', /storage/, 'no network'],
  [
    'the session has to be renewed',
    /storage/,
    new Response('{"statusCode":"401","message":"jwt expired"}', { status: 401 }),
  ],
] as const)('a note waits and is said once, though %s', async (_what, path, how) => {
  const mend = disturb(path, 1, how)
  const said = await sayNote(me.id, place, VOICE, 1500)
  mend()
  expect(['waiting', 'sent']).toContain(said)
  await flushOutbox(me.id)
  await sayNote(me.id, place, VOICE, 2500)
  expect([await notes(), await filesOf(), await outboxOf(me.id)]).toEqual([[1500, 2500], 2, []])
})

test('a note that takes long is not said to have failed, and is said once', async () => {
  const real = globalThis.fetch
  let goOn = () => {}
  const held = new Promise<void>((done) => {
    goOn = done
  })
  globalThis.fetch = async (...request) => {
    await held
    return real(...request)
  }
  const said = await sayNote(me.id, place, VOICE, 1500)
  globalThis.fetch = real
  goOn()
  await allSent()
  expect([said, await notes(), await outboxOf(me.id)]).toEqual(['under way', [1500], []])
})

test('whoever was taken out of the circle is told so, and nothing of theirs stays behind', async () => {
  const closed = { refused: "You can't send walkie notes in this circle." }
  const mend = disturb(/walkie_notes/, 1, 'no network')
  expect(await sayNote(me.id, place, VOICE, 1500)).toBe('waiting')
  mend()
  expect(await filesOf()).toBe(1)
  await host.client.from('circle_members').delete().match({ circle_id: place.id, user_id: me.id })
  await flushOutbox(me.id)
  expect([await filesOf(), await outboxOf(me.id)]).toEqual([0, []])
  expect(await sayNote(me.id, place, VOICE, 1500)).toEqual(closed)
})

test('a refused note is let go, though nobody heard that its file was removed', async () => {
  const mend = disturb(/walkie_notes/, 1, 'no network')
  await sayNote(me.id, place, VOICE, 1500)
  mend()
  await host.client.from('circle_members').delete().match({ circle_id: place.id, user_id: me.id })
  const mendRemoval = disturb(/storage/, 1, 'lost answer')
  await flushOutbox(me.id)
  mendRemoval()
  await flushOutbox(me.id)
  expect([await filesOf(), await outboxOf(me.id)]).toEqual([0, []])
})

test('a session that was ended elsewhere costs nobody their words', async () => {
  await operate('delete from auth.sessions where user_id = $1', [me.id])
  expect(await sayNote(me.id, place, VOICE, 1500)).toBe('waiting')
  expect(await outboxOf(me.id)).toHaveLength(1)
  await backend.auth.signInWithPassword(me)
  await flushOutbox(me.id)
  expect([await notes(), await outboxOf(me.id)]).toEqual([[1500], []])
})

test('a note is not said to have failed where only its end was not kept', async () => {
  await sayNote(me.id, place, VOICE, 1500)
  const loaded = await loadNotes(place)
  const id = loaded.state === 'ready' ? loaded.value[0]?.id : undefined
  const told = jest.spyOn(toast, 'show')
  await queueWrite(me.id, 'walkie_note', id ?? '', { place, uri: 'wendlow-files:///gone.m4a', durationMs: 1500 })
  await flushOutbox(me.id)
  expect([await notes(), await outboxOf(me.id), told.mock.calls]).toEqual([[1500], [], []])
})

test('a note waits for its sender to agree to the guidelines, and a pause refuses it', async () => {
  await operate('update accounts set terms_accepted_at = null where id = $1', [me.id])
  expect(await sayNote(me.id, place, VOICE, 1500)).toBe('needs terms')
  // Nobody waits for the answer any more: a note says it, once.
  const told = jest.spyOn(toast, 'show').mockReturnValue(undefined as never)
  const item = { key: uuidv4(), data: { place, uri: VOICE, durationMs: 2500 }, queuedAt: new Date().toISOString() }
  const tried = await sendNote(me.id, item as never)
  await sendNote(me.id, { ...item, ...tried } as never)
  expect(told.mock.calls).toEqual([[{ text: TERMS }]])
  await me.client.rpc('accept_terms', { _version: 'test' })
  await allSent()
  expect(await notes()).toEqual([1500])
  await operate(`insert into user_restrictions (user_id, kind) values ($1, 'ban')`, [me.id])
  expect(await sayNote(me.id, place, VOICE, 1500)).toEqual({
    refused: 'Posting to others is closed for your account. Your journal and everything private still work.',
  })
  expect(await notes()).toEqual([1500])
})

test('a note that is taken back takes its file along', async () => {
  await sayNote(me.id, place, VOICE, 1500)
  const loaded = await loadNotes(place)
  const note = loaded.state === 'ready' ? loaded.value[0] : undefined
  expect(note?.path).toBe(pathOf(place, me.id, note?.id ?? ''))
  expect(await removeNote(me.id, place, uuidv4())).toEqual({ state: 'ready', value: false })
  expect(await removeNote(me.id, place, note?.id ?? '')).toEqual({ state: 'ready', value: true })
  for (let tries = 0; tries < 20 && (await filesOf()) > 0; tries++) await new Promise((done) => setTimeout(done, 100))
  expect(await filesOf()).toBe(0)
})

test.each(['has yet to go', 'is gone'])(
  'a note whose answer was lost is heard by nobody again once it was removed, and its file %s',
  async (file) => {
    const item = { key: uuidv4(), data: { place, uri: VOICE, durationMs: 1500 }, queuedAt: new Date().toISOString() }
    const mend = disturb(/walkie_notes/, 2, 'lost answer')
    const tried = await sendNote(me.id, item as never)
    mend()
    expect(await notes()).toEqual([1500])
    if (file === 'has yet to go') await me.client.from('walkie_notes').delete().eq('id', item.key)
    else await removeNote(me.id, place, item.key)
    while (file === 'is gone' && (await filesOf()) > 0) await new Promise((done) => setTimeout(done, 100))
    expect(await sendNote(me.id, { ...item, ...tried } as never)).toEqual({ status: 'sent' })
    expect(await notes()).toEqual([])
  },
)
