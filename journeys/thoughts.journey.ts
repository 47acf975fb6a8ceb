import { operate } from '../backend/testing.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { storeOf } from './phone-store.ts'
import { journey } from './stage.ts'

journey('A thought posted as a member is one thought without a name, also after a lost answer', async (stage) => {
  const { person, another, open, see, press, write, offline, online, page } = stage
  await person.client.rpc('accept_terms', { _version: '1' })
  await open('/thoughts?compose=1')
  await write('Share a quick thought…', 'The river was quiet')
  // It arrives, and its answer doesn't.
  await page.route('**/rest/v1/thoughts*', async (route) => {
    if (route.request().method() !== 'POST') return route.continue()
    await route.fetch()
    await route.abort()
  })
  await press('Post')
  await see('Not posted. Your words are safe here. Try again.')
  await page.unroute('**/rest/v1/thoughts*')
  await press('Post as a member')
  await press('Post')
  await see('You, as a member')
  const { data: stored } = await person.client.from('thoughts').select('id, is_anonymous')
  if (stored?.length !== 1 || !stored[0]?.is_anonymous) throw new Error(JSON.stringify(stored))
  const thought = `/thought/${stored[0].id}`

  const eve = await another('Eve')
  await eve.person.client.rpc('accept_terms', { _version: '1' })
  await eve.open('/thoughts')
  await eve.see('The river was quiet')
  await eve.open(thought)
  await eve.press('Felt this')
  await eve.press('Post as a member')
  await eve.write('Reply publicly…', 'Here too')
  await eve.press('Send')
  await eve.see('Here too')
  // A name beside their next words would tell whose these were.
  const emptied = () => eve.page.waitForFunction(() => document.querySelector('textarea')?.value === '')
  await emptied()
  await eve.see(/^Others see “A member”/)
  // Nor where it is only found there after the app was closed.
  await eve.loseAnswer(/thought_comments/)
  await eve.write('Reply publicly…', 'Every evening')
  await eve.press('Send')
  await eve.see('Not sent. Your words are safe here. Try again.')
  await eve.open(thought)
  await eve.see('Every evening')
  await emptied()
  await eve.see(/^Others see “A member”/)

  await open(thought)
  await see('Here too')
  await offline()
  await write('Reply publicly…', 'Shall we go tomorrow?')
  await press('Send')
  await see('Not sent. Your words are safe here. Try again.')
  await online()
  await press('Send')
  await page.waitForFunction(() => !document.querySelector('textarea')?.value)
  await eve.page.reload()
  await eve.see('Shall we go tomorrow?')
  await eve.see('A member')

  // Left while it is sent, the box is found at work: nobody posts the same words with a name and without.
  await open('/thoughts')
  await write('Share a quick thought…', 'Snow at last')
  const posted = await holdAnswer(stage, /rest\/v1\/thoughts/)
  await press('Post')
  await press('Back')
  await press("Share what's on your mind")
  const box = page.getByPlaceholder('Share a quick thought…')
  await box.and(page.getByText('Snow at last')).waitFor()
  if (await box.isEditable()) throw new Error('The same words can be sent again')
  await posted()
  await page.waitForFunction(() => !document.querySelector('textarea')?.value)

  // Whoever signs out would be asked about unsaved writing.
  const kept = (await storeOf(eve.page)).filter(([key]) => key.includes('draft:reply'))
  if (kept.length > 0) throw new Error(`Kept of an empty field: ${kept}`)
})

journey('Whoever leaves before the guidelines are asked for agrees to them at the next press', async (stage) => {
  const { person, open, see, press, write, page } = stage
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  await operate('update accounts set terms_accepted_at = null where id = $1', [person.id], url)
  await open('/two')
  await press("Share what's on your mind")
  await write('Share a quick thought…', 'First snow')
  const release = await holdRequests(stage, /rest\/v1\/thoughts/)
  await press('Post')
  await press('Back')
  release()
  await see(/guidelines/)
  await press("Share what's on your mind")
  await press('Post')
  await press('I agree')
  await page.waitForFunction(() => !document.querySelector('textarea')?.value)
  const { data } = await person.client.from('thoughts').select('content')
  if (JSON.stringify(data) !== '[{"content":"First snow"}]') throw new Error(JSON.stringify(data))

  // Everybody goes on reading what couldn't be deleted: whoever has left hears of it.
  await page.route(/rest\/v1\/thoughts/, (route) => route.abort())
  const fail = await holdRequests(stage, /rest\/v1\/thoughts/)
  await press(/^Delete this thought/)
  await press('Back')
  fail()
  await see('Could not delete that thought. Try again.')
})
