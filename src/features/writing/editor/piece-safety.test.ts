/*
 * Runs piece editors against a backend and checks both what an editor shows and which rows are
 * stored. Several editors opened on one id play the part of several devices, though they share the
 * drafts kept under that person and piece. Lost connections and lost answers are played by
 * swapping the global fetch, so a test puts the real one back before it goes on as if online.
 */
import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { newPerson, type Person } from '../../../../backend/testing'
import { pieceDraft, unsavedPieces } from '../drafts'
import { openPiece, type PieceEditor } from './piece-editor'

const realFetch = globalThis.fetch
const tell = () => 'Shared.'

let me: Person
// Rows and drafts both go by user id, so a fresh person starts each test with neither.
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  globalThis.fetch = realFetch
})

/**
 * Calls openPiece directly, not pieceOf, which would hand back an editor that is already open for
 * this id. Loading is awaited because saveNow refuses until the status is 'ready'.
 */
async function open(id: string | null = null): Promise<PieceEditor> {
  const editor = openPiece(me.id, id, 'essay')
  await editor.load()
  return editor
}

async function written(text: string): Promise<[PieceEditor, string]> {
  const editor = await open()
  editor.typeBody(text)
  expect(await editor.save()).toBe(true)
  return [editor, editor.state().piece?.id as string]
}

const stored = async () => {
  // Others may have published theirs.
  const pieces = me.client.from('writing_pieces').select('body, visibility, published_at').eq('user_id', me.id)
  return (await pieces.order('created_at')).data ?? []
}
const bodies = async () => (await stored()).map(({ body }) => body)
const isOpen = async () => (await stored()).some(({ published_at }) => published_at !== null)

/** The server hears what changes something, and its answers don't arrive. */
function loseAnswers() {
  // The request is carried out first and only then fails, so a write lands without the editor
  // hearing of it. Reads pass, which lets the editor look up what became of it.
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    if (init?.method !== 'GET') throw new TypeError('fetch failed')
    return answer
  }
}

async function circleOf(name: string): Promise<string> {
  const { data } = await me.client.rpc('create_circle_v2', { circle_name: name }).single<{ id: string }>()
  return data?.id as string
}

test('"Only you" holds while the piece is on its way to others', async () => {
  const circle = await circleOf('Readers')
  const first = await open()
  first.typeBody('Not for you.')
  // Not awaited on purpose: the publish has to be under way still when makePrivate is pressed.
  const published = first.save({ publish: true })
  await first.makePrivate()
  await published
  expect([await isOpen(), first.state().visibility]).toEqual([false, 'private'])

  // Its words are still being saved for the share when it is taken back.
  first.typeBody('Nor this.')
  const shared = first.share([circle], tell)
  await first.makePrivate()
  expect([await shared, await isOpen(), first.state().visibility]).toEqual([false, false, 'private'])
})

test('a mood that never reached the server is not taken for saved beside the same words', async () => {
  const [editor] = await written('A night by the river.')
  // Only changes are refused, and before they reach the server. Body and title are then equal on
  // both sides, so a comparison of the text alone would take the mood for saved.
  globalThis.fetch = async (input, init) => {
    if (init?.method === 'PATCH') throw new TypeError('fetch failed')
    return realFetch(input, init)
  }
  editor.edit({ mood: 'calm' })
  expect([await editor.save(), editor.state().mood]).toEqual([false, 'calm'])
  globalThis.fetch = realFetch
  expect(await editor.save()).toBe(true)
  const { data } = await me.client.from('writing_pieces').select('mood').eq('user_id', me.id).single()
  expect(data).toEqual({ mood: 'calm' })
})

test('a piece whose publishing got no answer can be closed at once', async () => {
  const [editor] = await written('Perhaps read by others.')
  loseAnswers()
  expect(await editor.save({ publish: true })).toBe(false)
  globalThis.fetch = realFetch
  expect(await isOpen()).toBe(true)
  await editor.makePrivate()
  expect(await isOpen()).toBe(false)
})

test('a first save and a share without an answer make one piece, shared once', async () => {
  const circle = await circleOf('Readers')
  const editor = await open()
  editor.typeBody('Once.')
  // The row is added but the editor isn't told. The place keeps its id, so the next save meets
  // that row and changes it instead of adding a second.
  loseAnswers()
  await editor.save()
  globalThis.fetch = realFetch
  editor.typeBody('Once and no more.')
  await editor.save()
  expect(await bodies()).toEqual(['Once and no more.'])

  loseAnswers()
  expect(await editor.share([circle], tell)).toBe(true)
  expect(editor.state()).toMatchObject({ visibility: 'circles', sharedWith: [circle], error: null })
})

test('an old phone that types on leaves its readers as another has set them', async () => {
  const [tablet, id] = await written('One.')
  await tablet.save({ publish: true })
  tablet.choose('public')
  await tablet.save()
  const phone = await open(id)
  await phone.makePrivate()
  await phone.save({ publish: true })
  // The tablet last chose 'public', while the phone has since made the row 'circles'. A save
  // passes a visibility along only when it adds a row, so this one leaves the phone's choice
  // alone, and the tablet takes it over from the stored piece.
  tablet.typeBody('One two.')
  await tablet.save()
  expect(await stored()).toMatchObject([{ body: 'One two.', visibility: 'circles' }])
  expect(tablet.state().visibility).toBe('circles')
})

test('two phones with other words: nothing is written over until one version is chosen, and a press says so', async () => {
  const circle = await circleOf('Readers')
  const [tablet, id] = await written('Morning.')
  const phone = await open(id)
  phone.typeBody('Evening.')
  await phone.save()
  tablet.typeBody('Noon.')
  expect([await tablet.share([circle], tell), await bodies()]).toEqual([false, ['Evening.']])
  expect(tablet.state().error).toMatch('Choose one of the two versions first.')
  // This already starts a save that nobody waits for; the save after it gives the test something
  // to await.
  tablet.keepMine()
  await tablet.save()
  expect(await bodies()).toEqual(['Noon.'])
})

test('a piece deleted elsewhere comes back only by a press, also after the app was closed', async () => {
  const [tablet, id] = await written('A draft.')
  await me.client.from('writing_pieces').delete().eq('id', id)
  tablet.typeBody('A draft, and more.')
  // This save finds the row gone, and lose() marks the words as deleted. From then on edit() sets
  // no timer and silent saves return false, so typing and closing store nothing.
  await tablet.save({ silent: true })
  tablet.typeBody('A draft, and more still.')
  await tablet.close()
  expect([tablet.state().deleted, await bodies()]).toEqual([true, []])

  const later = await open(id)
  await later.close()
  expect([later.state().deleted, later.body(), await bodies()]).toEqual([true, 'A draft, and more still.', []])
  // The draft carries the id drawn in lose(), and begin() takes it up again on the next open. A
  // repeated save therefore aims at the same row, not at a second new one.
  loseAnswers()
  await later.save()
  globalThis.fetch = realFetch
  const last = await open(id)
  await last.save()
  expect([last.state().deleted, await bodies()]).toEqual([false, ['A draft, and more still.']])
  // The draft lay under the deleted piece's id, while the new row has another. settle() hands back
  // what forgets that older draft; without it the words would still be listed as unsaved.
  expect(await unsavedPieces(me.id)).toEqual([])
})

test('what is left of deleted pieces and a new one that waits stand beside each other', async () => {
  const [first, gone] = await written('Old.')
  const [second, goneToo] = await written('Older.')
  const fresh = await open()
  fresh.typeTitle('Snow')
  await fresh.keepDraft()
  // Nothing of it can be saved yet.
  expect(await unsavedPieces(me.id)).toEqual([])
  fresh.typeBody('New.')
  await fresh.keepDraft()
  second.typeBody('Older, not sent.')
  await second.keepDraft()
  await me.client.from('writing_pieces').delete().in('id', [gone, goneToo])
  first.typeBody('Old, and more.')
  // Only this editor meets the deletion through a save. The second one has merely kept a draft,
  // and the list must show that as deleted all the same.
  await first.close()
  const waiting = (await unsavedPieces(me.id)).map(({ piece, draft }) => [piece, draft.body, !!draft.deleted])
  expect(waiting).toEqual([
    [gone, 'Old, and more.', true],
    [goneToo, 'Older, not sent.', true],
    [null, 'New.', false],
  ])
  // A failed read normally ends in 'failed'. A draft already marked as deleted is the exception in
  // meet(): its words open even without an answer.
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
  const offline = await open(gone)
  expect([offline.state().status, offline.body()]).toEqual(['ready', 'Old, and more.'])
})

test('what was typed offline into a piece that is deleted meanwhile is offered when it is opened', async () => {
  const [phone, id] = await written('Here.')
  phone.typeBody('Here and there.')
  await phone.keepDraft()
  await me.client.from('writing_pieces').delete().eq('id', id)
  const again = await open(id)
  expect([again.state().status, again.state().deleted, again.body()]).toEqual(['ready', true, 'Here and there.'])
  // Once the draft has ended there is neither a row nor words for this id, so the same open that
  // gave 'ready' now gives 'missing'.
  await again.letGo()
  expect((await open(id)).state().status).toBe('missing')
})

test('what was written last evening without a connection is of that day', async () => {
  const [today, draft] = [isoDay(new Date()), pieceDraft(me.id, null)]
  const evening = await open()
  evening.typeBody('Stars.')
  await evening.keepDraft()
  const kept = await draft.read()
  expect(kept?.day).toBe(today)
  // Moves the draft to yesterday. Opening takes that day over, and load() then calls edit()
  // without a part, which leaves the day alone; only real typing sets it to today.
  await draft.keep({ ...kept, day: shiftDay(today, -1) })
  const morning = await open()
  await morning.save()
  const { data } = await me.client.from('writing_pieces').select('body, local_date').eq('user_id', me.id)
  expect(data).toEqual([{ body: 'Stars.', local_date: shiftDay(today, -1) }])
})

test('a piece that was open before opens without a connection, with what was typed since', async () => {
  const [, id] = await written('At home.')
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
  const train = await open(id)
  expect([train.state().status, train.body()]).toEqual(['ready', 'At home.'])
  train.typeBody('At home, and on the train.')
  await train.close()
  expect((await open(id)).body()).toBe('At home, and on the train.')
  globalThis.fetch = realFetch
  // The draft was built on 'At home.', and now the row says something else. Both versions are
  // held, and save() stops for as long as the other one waits for a choice.
  await me.client.from('writing_pieces').update({ body: 'At the desk.' }).eq('id', id)
  const later = await open(id)
  await later.save()
  expect([later.body(), later.state().other?.body, await bodies()]).toEqual([
    'At home, and on the train.',
    'At the desk.',
    ['At the desk.'],
  ])
})

test.each(['saved', 'new'])('of a piece that is %s only what stood there at the press is shared', async (how) => {
  const circle = await circleOf('Readers')
  const shares = [(one: PieceEditor) => one.save({ publish: true }), (one: PieceEditor) => one.share([circle], tell)]
  for (const share of shares) {
    const editor = await open()
    editor.typeBody('For you.')
    if (how === 'saved') await editor.save()
    const shared = share(editor)
    // Lets the event loop turn once, so the share has begun but isn't finished when more is typed.
    await new Promise((done) => setTimeout(done))
    expect(editor.state().reach).toBe('opening')
    editor.typeBody('For you. Not this.')
    // As a piece saves itself, and when its screen is left.
    const left = editor.close()
    expect([await shared, editor.state().reach]).toEqual([true, 'known'])
    await left
    // The save made on closing waits for the share to settle, then sees that others can read the
    // piece and returns false. The added words stay dirty until the press below.
    expect([(await bodies()).at(-1), editor.state().dirty]).toEqual(['For you.', true])
    await editor.save()
    expect((await bodies()).at(-1)).toBe('For you. Not this.')
  }
})

test('a share without an answer, of which nothing can be read, leaves open who reads the piece', async () => {
  const [editor, id] = await written('Perhaps read by others.')
  // The words are saved already, so the first PATCH for this id is the publishing itself. It
  // lands, but from then on every request fails, so the editor can't read back what happened
  // either.
  globalThis.fetch = async (input, init) => {
    // Pieces of the tests before still save themselves.
    const isShare = init?.method === 'PATCH' && String(input).includes(id)
    if (isShare) globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
    const answer = await realFetch(input, init)
    if (isShare) throw new TypeError('fetch failed')
    return answer
  }
  await editor.save({ publish: true })
  expect([editor.state().reach, editor.state().error]).toEqual(['unsure', expect.stringMatching("can't tell who")])
  globalThis.fetch = realFetch
  await editor.load()
  expect([editor.state().reach, editor.state().visibility]).toEqual(['known', 'circles'])
})
