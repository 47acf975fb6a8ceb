/*
 * Checks that the visibility chosen last wins, even if it is chosen while a write is under way or
 * can't be stored at first. The tests drive a real editor and reach the backend through the real
 * fetch. They replace the global fetch for a moment to place a press between the arrival of a
 * write and its answer.
 */
import { backend } from '@/core/data/backend'
import { newPerson, type Person } from '../../../../backend/testing'
import { WRITING_VISIBILITIES as CHOICES, type Visibility } from '../writing-rules'
import { openPiece, type PieceEditor } from './piece-editor'

/**
 * Kept before a test replaces it. It is put back after each test, so one that fails halfway
 * doesn't spoil the next.
 */
const realFetch = globalThis.fetch

let me: Person
beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})
afterEach(() => {
  globalThis.fetch = realFetch
})

/**
 * The way to private is a method of its own in the editor, so the pairs below need this switch.
 */
const choose = (editor: PieceEditor, to: Visibility) => (to === 'private' ? editor.makePrivate() : editor.choose(to))

/** Pressed once the next write has arrived, and before its answer. */
function beforeAnswer(press: () => unknown) {
  globalThis.fetch = async (input, init) => {
    // The write is waited for first: the backend has handled it, but the editor doesn't know yet.
    const answer = await realFetch(input, init)
    // Reads pass through and leave the trap set for the write.
    if (init?.method === 'GET') return answer
    // Put back before the press, or the requests of the press would be caught as well.
    globalThis.fetch = realFetch
    // Not awaited: the press may itself wait for the save, which is waiting for this answer.
    void press()
    return answer
  }
}

/**
 * Waits 5 ms before it asks for the first time, so that work started by the press has a chance to
 * show as busy.
 */
async function idle(editor: PieceEditor) {
  do await new Promise((done) => setTimeout(done, 5))
  while (editor.isBusy())
}

/**
 * The names also steer the setup. A 'first save' has no stored piece before it, and a 'share' has
 * no new words to save.
 */
const UNDER_WAY = {
  'first save': (editor: PieceEditor) => editor.save(),
  save: (editor: PieceEditor) => editor.save(),
  'share that saves before': (editor: PieceEditor) => editor.save({ publish: true }),
  share: (editor: PieceEditor) => editor.save({ publish: true }),
}

test.each(Object.entries(UNDER_WAY))(
  'who may read a piece is what was chosen last, also during a %s',
  async (name, go) => {
    // Gathers every pair before the one comparison, so a failure shows all the wrong pairs
    // together.
    const ends: string[] = []
    for (const first of CHOICES)
      for (const last of CHOICES) {
        const editor = openPiece(me.id, null, 'essay', async () => true)
        await editor.load()
        editor.typeBody('The lake froze.')
        if (name !== 'first save') await editor.save()
        await choose(editor, first)
        if (name !== 'share') editor.typeBody('The lake froze over night.')
        // Set only now, since the first choice may write too and would spring the trap early.
        beforeAnswer(() => choose(editor, last))
        await go(editor)
        await idle(editor)
        const id = editor.state().piece?.id as string
        // Read from the table itself, so what is stored and what the editor shows are both held
        // against the last choice.
        const { data } = await me.client.from('writing_pieces').select('visibility').eq('id', id).single()
        ends.push(`${first}, ${last}: ${data?.visibility}, shown as ${editor.state().visibility}`)
        await editor.letGo()
      }
    expect(ends).toEqual(
      CHOICES.flatMap((first) => CHOICES.map((last) => `${first}, ${last}: ${last}, shown as ${last}`)),
    )
  },
)

test('a choice that could not be stored yet is neither shown nor shared as the one before', async () => {
  const editor = openPiece(me.id, null, 'essay')
  await editor.load()
  editor.typeBody('The lake froze.')
  await editor.save()
  // 'public' has reached the backend when the connection goes, and 'circles' is chosen only then.
  // Stored and chosen now differ.
  beforeAnswer(() => {
    globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
    return editor.choose('circles')
  })
  await editor.choose('public')
  await idle(editor)
  globalThis.fetch = realFetch
  expect(editor.state().visibility).toBe('circles')
  // Sharing has to bring the pending choice along: published as 'public', the piece would reach
  // more people than were chosen.
  await editor.save({ publish: true })
  expect(editor.state().piece).toMatchObject({ visibility: 'circles', published_at: expect.any(String) })
})
