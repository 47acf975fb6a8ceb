/*
 * Runs two editors of one person's piece side by side against the backend and checks who can read
 * it and which words survive. Most cases begin with `twice`, let one device act behind the other's
 * back, and then press something on the one left with old knowledge. The outcome is read from the
 * row itself as well as from the editor's state. Editors share `asked` and `answer`, which stand
 * in for the dialog. Steps within an expected array matter in their order, as its entries are
 * awaited from left to right.
 */
import { backend } from '@/core/data/backend'
import { newPerson, type Person } from '../../../../backend/testing'
import { openPiece, type PieceEditor } from './piece-editor'

const say = () => 'Shared.'
/**
 * Kept because some tests replace `fetch` with one that always rejects, to play a lost connection.
 */
const realFetch = globalThis.fetch

let me: Person
let asked: string[]
let answer: boolean
beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  asked = []
  answer = false
})
afterEach(async () => {
  // Put back before the clean-up, so that neither the delete nor the next test runs with a
  // replaced `fetch`.
  globalThis.fetch = realFetch
  await me.client.from('writing_pieces').delete().eq('user_id', me.id)
})

async function open(id: string | null = null): Promise<PieceEditor> {
  const editor = openPiece(me.id, id, 'essay', async ({ message }) => {
    asked.push(message)
    // Read when the question comes, not when the editor opens, so a test can change its answer
    // halfway.
    return answer
  })
  await editor.load()
  return editor
}

/** The same piece on two devices: the tablet was left open before the phone did anything. */
async function twice(): Promise<[tablet: PieceEditor, phone: PieceEditor]> {
  // The tablet has to save before the phone opens: until then there is no stored piece, the id
  // would be undefined, and the phone would begin a piece of its own.
  const tablet = await open()
  tablet.typeBody('One.')
  await tablet.save()
  return [tablet, await open(tablet.state().piece?.id)]
}

const row = async () => {
  const pieces = me.client.from('writing_pieces').select('kind, mood, title, body, visibility, published_at')
  return (await pieces.eq('user_id', me.id).single()).data
}
/**
 * Visibility alone tells only for whom a piece is meant. With 'public' and no `published_at` it is
 * still read by nobody.
 */
const readers = async () => {
  const piece = await row()
  return piece?.published_at ? piece.visibility : 'nobody'
}
async function circleOf(name: string): Promise<string> {
  const { data } = await me.client.rpc('create_circle_v2', { circle_name: name }).single<{ id: string }>()
  return data?.id as string
}

test.each(['everybody', 'a circle'])(
  'words of the phone that never stood here are not shared with %s by a tap',
  async (who) => {
    const [tablet, phone] = await twice()
    const circle = await circleOf('Readers')
    // This only notes for whom the piece is meant. It isn't published, so the tap below is what
    // would let others in.
    if (who === 'everybody') await tablet.choose('public')
    phone.typeBody('One. Bo cried.')
    await phone.save()
    const share = () => (who === 'everybody' ? tablet.save({ publish: true }) : tablet.share([circle], say))
    // The first tap brings in the phone's words and stops there. Sharing needs another tap, made
    // with those words on the screen.
    expect([await share(), await readers(), tablet.body()]).toEqual([false, 'nobody', 'One. Bo cried.'])
    expect(tablet.state().error).toMatch('Look at it once more')

    // Put together with what is typed here, they show first as well.
    phone.typeTitle('Bo')
    await phone.save()
    tablet.typeBody('One.')
    expect([await share(), await readers(), tablet.title()]).toEqual([false, 'nobody', 'Bo'])
    // The same tap goes through now that the title has been shown. The body typed last on the
    // tablet stands beside the phone's title.
    expect([await share(), await row()]).toMatchObject([true, { body: 'One.', title: 'Bo' }])
  },
)

test('what is typed where nobody reads a piece reaches those with whom the phone has shared it only by a press', async () => {
  const [tablet, phone] = await twice()
  await phone.choose('public')
  await phone.save({ publish: true })
  tablet.typeBody('One. I may leave Tom.')
  // A silent save comes without a press, so it must not carry words to readers whom the writer
  // hadn't been shown.
  await tablet.save({ silent: true })
  expect([await row(), tablet.state()]).toMatchObject([{ body: 'One.' }, { visibility: 'public', dirty: true }])
  expect(tablet.state().notice).toMatch('Others can read this piece by now')

  // Also where it is left and opened again.
  tablet.typeBody('One. I may leave Tom. Soon.')
  await tablet.close()
  const again = await open(tablet.state().piece?.id)
  expect([again.body(), again.state().notice]).toEqual([tablet.body(), tablet.state().notice])
  await again.save({ silent: true })
  expect(await row()).toMatchObject({ body: 'One.' })
  // The save without `silent` counts as the press. From then on the readers are known, and the
  // silent save further down goes through.
  await again.save()
  expect(await row()).toMatchObject({ body: 'One. I may leave Tom. Soon.', visibility: 'public' })
  expect(again.state().notice).toBe(null)
  again.typeBody('One. Two.')
  await again.save({ silent: true })
  expect(await row()).toMatchObject({ body: 'One. Two.' })
})

test('what was said of a piece’s readers goes once others read it', async () => {
  const [tablet, phone] = await twice()
  await tablet.share([await circleOf('Readers')], say)
  await tablet.makePrivate()
  expect(tablet.state().notice).toBe('Only you can read this now.')
  await tablet.choose('public')
  await tablet.save({ publish: true })
  expect([await readers(), tablet.state().notice]).toEqual(['public', null])
  await tablet.share([await circleOf('Runners')], say)
  // The tablet still says 'Shared.' at this point. Its next save learns that the piece is private,
  // and the notice has to go with that.
  await phone.makePrivate()
  tablet.typeBody('Two.')
  await tablet.save()
  expect([await readers(), tablet.state().notice]).toEqual(['nobody', null])
})

test('a piece that one circle reads never shows as shared with all of them', async () => {
  const [tablet, phone] = await twice()
  const circle = await circleOf('Readers')
  /** Who reads it, as the tablet shows it while its next words are saved. */
  const whileSaving = async (title: string) => {
    const shown = new Set<string>()
    const stop = tablet.subscribe(() => {
      const { piece, reach, visibility, sharedWith } = tablet.state()
      // While the readers aren't known, the reach is noted in place of the circles. A set keeps
      // each thing shown once, in the order in which it first appeared.
      if (piece?.published_at && visibility === 'circles') shown.add(reach === 'known' ? `${sharedWith}` : reach)
    })
    tablet.typeTitle(title)
    await tablet.save()
    // A save may queue a look at the circles without waiting for it, so the answer can come after
    // `save` has resolved.
    while (tablet.isBusy()) await new Promise((done) => setTimeout(done, 5))
    stop()
    return [...shown]
  }
  await tablet.choose('public')
  await tablet.save({ publish: true })
  await phone.load()
  await phone.share([circle], say)
  // The save's answer tells that circles read the piece, but not which. So the tablet shows
  // 'unsure' until its look finds the one circle.
  expect(await whileSaving('Shared on the phone')).toEqual(['unsure', circle])
  await tablet.makePrivate()
  await tablet.share([circle], say)
  // Here the tablet knew the circle before the save and keeps it, so there is no unsure moment in
  // between.
  expect(await whileSaving('Shared here')).toEqual([circle])
})

test('"Only you" closes a piece that was shared on the phone since', async () => {
  const [tablet, phone] = await twice()
  await phone.share([await circleOf('Readers')], say)
  // The tablet still takes the piece for private. The press is sent all the same, as closing
  // doesn't depend on what was shown.
  await tablet.makePrivate()
  expect([await readers(), tablet.state().visibility]).toEqual(['nobody', 'private'])

  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
  await tablet.makePrivate()
  expect(tablet.state().error).toMatch("That didn't change.")
})

test('"Public", where the phone has shared it with a circle since, first asks', async () => {
  const [tablet, phone] = await twice()
  await phone.share([await circleOf('Readers')], say)
  // The tablet last saw a private piece, so the server refuses the change as outdated. The look
  // that follows finds circles, the person is asked, and `answer` is false: the phone's choice
  // stands and is shown here too.
  await tablet.choose('public')
  expect([await readers(), tablet.state().visibility, asked]).toEqual([
    'circles',
    'circles',
    ['Right now only your circles can read it.'],
  ])
  await phone.makePrivate()
  answer = true
  // The tablet last knew of circles and now finds the piece private. The yes counts as sharing, so
  // the piece is published again and not merely marked as public.
  await tablet.choose('public')
  expect([await readers(), asked.at(-1)]).toEqual(['public', 'On another phone you have made it private since.'])
})

test('nobody is let in again whom the phone has shut out', async () => {
  const [one, two, three] = [await circleOf('One'), await circleOf('Two'), await circleOf('Three')]
  const [tablet, phone] = await twice()
  await tablet.share([one, two], say)
  const later = await open(tablet.state().piece?.id)
  await later.share([one], say)
  // The tablet knew of One and Two, but by now only One reads it. Picking Two would let it in
  // again, hence the one question. Three never read it, so it alone would raise none.
  expect([await tablet.share([one, two, three], say), tablet.state().sharedWith, asked.length]).toEqual([
    false,
    [one],
    1,
  ])
  // What was picked just now is meant, whoever else reads it.
  expect([await phone.share([three], say), asked.length]).toEqual([true, 1])
  await later.makePrivate()
  // One was reading when the tablet last looked, and nobody is now. Even the same single circle
  // therefore needs a yes.
  expect([await tablet.share([one], say), await readers()]).toEqual([false, 'nobody'])
})

test('a choice waits for "Share", and goes along with the first save', async () => {
  const tablet = await open()
  // Nothing is stored yet, so the choice is held in the editor until the first save has made a
  // row.
  await tablet.choose('public')
  tablet.typeBody('For all.')
  await tablet.save()
  expect([(await row())?.visibility, await readers()]).toEqual(['public', 'nobody'])
  const phone = await open(tablet.state().piece?.id)
  await phone.choose('circles')
  // Where nobody reads the piece yet, a choice is written at once and without a question, but it
  // publishes nothing.
  expect([(await row())?.visibility, await readers(), asked]).toEqual(['circles', 'nobody', []])
  await phone.save({ publish: true })
  expect(await readers()).toBe('circles')
})

test('a piece whose readers were changed counts as saved, but where no answer came', async () => {
  const [, phone] = await twice()
  await phone.choose('public')
  // Nothing was typed on the phone: the server's answer to the choice is enough to count as saved.
  expect(phone.state()).toMatchObject({ saved: true, dirty: false })

  const again = await open(phone.state().piece?.id)
  globalThis.fetch = () => Promise.reject(new TypeError('fetch failed'))
  await again.makePrivate()
  await again.choose('circles')
  // Neither press reached the server, so neither may claim that anything was saved.
  expect(again.state().saved).toBe(false)
})

test('whoever types on a tablet leaves the mood, the kind and the title that the phone has chosen since', async () => {
  const [tablet, phone] = await twice()
  phone.edit({ mood: 'calm' })
  phone.edit({ kind: 'story' })
  phone.typeTitle('Snow')
  await phone.save()
  tablet.typeBody('One two.')
  // Only the parts changed on this device are sent, here the body. Sending all four would put back
  // the old kind and the empty mood and title.
  await tablet.save()
  expect(await row()).toMatchObject({ mood: 'calm', kind: 'story', body: 'One two.' })
  expect([tablet.state().kind, tablet.state().mood, tablet.title()]).toEqual(['story', 'calm', 'Snow'])
})
