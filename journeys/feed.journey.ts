import { operate } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

/** The field is empty once its words are stored. */
const sent = ({ page }: Stage) => page.waitForFunction(() => !document.querySelector('textarea')?.value)

journey('A page of last winter that is shared today stands in the Feed, and closes with its replies', async (stage) => {
  const { person, another, open, see, press, write } = stage
  await person.client.from('users').update({ is_private: false }).eq('id', person.id)
  const winter = new Date(Date.now() - 330 * 86_400_000).toISOString().slice(0, 10)
  const row = { user_id: person.id, date: winter, content: '<p>Ice on the inside of the window</p>' }
  const page = (await person.client.from('journal_entries').insert(row).select('id').single()).data?.id
  await person.client.from('journal_entries').update({ is_published: true }).eq('id', page)

  const eve = await another('Eve')
  await eve.open('/two')
  await eve.see('Ice on the inside of the window')
  await eve.open(`/entry/${page}`)
  await eve.press('Felt this')
  await eve.see('No replies yet. Be the first to write one.')
  await eve.write('Reply publicly…', 'We had that too')
  await eve.offline()
  await eve.press('Send')
  await eve.see("That didn't post. Your words are still here. Try again.")
  await eve.online()
  await eve.press('Send')
  await eve.see('We had that too')
  await eve.press('Private note')
  await eve.write('Write a note only they will see…', 'Are you warm now?')
  await eve.press('Send')
  await eve.see('Only you and the writer can see these.')
  // What they add is for the writer alone as well.
  await eve.page.getByPlaceholder('Write a note only they will see…').waitFor()

  // The answer is lost, and they would rather say it to the writer alone: nobody else finds it.
  await eve.press('Public reply')
  await eve.write('Reply publicly…', 'My sister has mould')
  await eve.loseAnswer(/entry_comments/)
  await eve.press('Send')
  await eve.see("That didn't post. Your words are still here. Try again.")
  await eve.press(/^Private note$/)
  await eve.press('Send')
  await sent(eve)
  const said = await eve.person.client.from('entry_comments').select('visibility').eq('body', 'My sister has mould')
  if (`${said.data?.map(({ visibility }) => visibility)}` !== 'private') throw new Error('Others read it')

  // What is pressed while a note is on its way doesn't show it to everybody once it comes back.
  await eve.press(/^Private note$/)
  await eve.write('Write a note only they will see…', 'I have asthma')
  await eve.page.route(/entry_comments/, (route) => route.abort())
  const release = await holdRequests(eve, /entry_comments/)
  await eve.press('Send')
  await eve.page.getByRole('button', { name: 'Public reply' }).click({ force: true })
  await eve.page.getByRole('button', { name: 'Reply to Eve' }).first().click()
  release()
  await eve.see("That didn't post. Your words are still here. Try again.")
  await eve.page.unrouteAll()
  await eve.press('Send')
  await sent(eve)
  const note = await eve.person.client
    .from('entry_comments')
    .select('visibility, parent_id')
    .eq('body', 'I have asthma')
  if (JSON.stringify(note.data) !== '[{"visibility":"private","parent_id":null}]')
    throw new Error('It is no private note')

  // One that was begun isn't shown to everybody where the writer takes public replies alone by now.
  await eve.write('Write a note only they will see…', 'Tell nobody')
  await person.client.from('journal_entries').update({ comment_mode: 'public' }).eq('id', page)
  await eve.open('/two')
  await eve.open(`/entry/${page}`)
  await eve.press('Send')
  await eve.see('The writer only takes public replies on this entry.')
  await person.client.from('journal_entries').update({ comment_mode: 'both' }).eq('id', page)

  await open(`/entry/${page}`)
  await see('Are you warm now?')
  // A private note of the writer's would go to themselves.
  await see('Replies here are public.')
  await press('Reply to Eve')
  await see('Replying to Eve')
  await press('Replying to Eve')
  await stage.page.getByRole('button', { name: 'Reply to Eve' }).last().click()
  await write('Reply to Eve…', 'Yes, we moved')
  // Begun for one person, it stays for them: also when the page is left and opened again.
  await open('/two')
  await open(`/entry/${page}`)
  await see('Privately to Eve')
  await press('Send')
  await sent(stage)
  await see('Yes, we moved')
  const answered = await person.client.from('entry_comments').select('visibility').eq('body', 'Yes, we moved')
  if (`${answered.data?.map(({ visibility }) => visibility)}` !== 'private') throw new Error('Everybody reads it')
  // So does what follows, unless they choose otherwise.
  await press('Privately to Eve')
  await see('Replies here are public.')
  // What the writer reports is out of their sight at once, and stays so.
  await press(/^Report$/)
  await press(/Spam/)
  await stage.page.getByRole('dialog').getByRole('button', { name: 'Report', exact: true }).click()
  await press('Done')
  await stage.page.getByText('We had that too').waitFor({ state: 'detached' })
  await eve.write(/^(Reply publicly|Write a note only they will see)…$/, 'Good night')
  await person.client.from('journal_entries').update({ is_published: false }).eq('id', page)
  await eve.press('Send')
  await eve.see("This isn't here any more. Your words are still here.")
  await eve.page.reload()
  await eve.see("This page isn't here anymore")
  await eve.see('Good night')
  // Its writer answers what came, and is asked for no notes to themselves.
  await open(`/entry/${page}`)
  await see('Are you warm now?')
  await stage.page.getByRole('textbox').waitFor({ state: 'detached' })
  await press('Reply to Eve')
  await see('Privately to Eve')
  // Whoever deletes it in its editor comes back here, and isn't told what its writer may have done.
  await press('Edit')
  await press('Delete page')
  await press(/^Delete$/)
  await see('You deleted it.')
})

journey('What somebody takes back goes from the Feed, also where a reader has looked back', async (stage) => {
  const { page, person, another, open, see, press } = stage
  const ines = await another('Inés')
  await ines.person.client.rpc('accept_terms', { _version: '1' })
  const url = (ines.person.client as unknown as { supabaseUrl: string }).supabaseUrl
  await ines.person.client.from('thoughts').insert({ content: 'The pond is frozen' })
  await operate("update thoughts set created_at = now() - interval '8 days' where user_id = $1", [ines.person.id], url)
  await open('/two')
  await press('Look back another week')
  await see('The pond is frozen')
  await ines.person.client.from('thoughts').delete().eq('user_id', ines.person.id)
  await press('Search')
  await press('Back')
  await page.getByText('The pond is frozen').waitFor({ state: 'detached' })

  // At the top of the list, what came meanwhile is in view, and not above it.
  await ines.person.client.from('thoughts').insert({ content: 'The ducks walk' })
  await open('/two')
  await see('The ducks walk')
  await press('Search')
  await ines.person.client.from('thoughts').insert({ content: 'The ice has cracked' })
  await press('Back')
  await see('The ice has cracked')
  const place = await page.getByText('The ice has cracked').boundingBox()
  if (!place || place.y < 0) throw new Error('What is new lies above the screen')

  // So is what they say themselves, on a page that lies over the list.
  await person.client.rpc('accept_terms', { _version: '1' })
  await open('/two')
  await press("Share what's on your mind")
  for (const words of ['The geese are back', 'The reeds are green']) {
    await stage.write('Share a quick thought…', words)
    await press(/^Post$/)
    await sent(stage)
  }
  await press('Back')
  await see('The reeds are green')
  const top = await page.getByRole('button', { name: "Share what's on your mind" }).boundingBox()
  if (!top || top.y < 0) throw new Error('The top of the Feed lies above the screen')

  // Left while it is written, a reaction shows in the Feed as well.
  const release = await holdRequests(stage, /thought_reactions/)
  await press(/^Reply to Inés/)
  await page.getByPlaceholder('Reply publicly…').waitFor()
  await press(/^Felt this$/)
  await press('Back')
  const felt = page.getByRole('button', { name: 'Felt this, Inés', pressed: true })
  await felt.waitFor()
  release()
  await settled(page)
  await felt.waitFor()

  // Taken back, it stays so for whoever opens the thought again before it has been read anew.
  await press(/^Reply to Inés/)
  const own = page.getByRole('button', { name: /^Felt this$/ }).filter({ visible: true })
  await own.and(page.locator('[aria-pressed=true]')).waitFor()
  await settled(page)
  const write = await holdRequests(stage, /thought_reactions/)
  await press(/^Felt this$/)
  await press('Back')
  write()
  await settled(page)
  const read = await holdRequests(stage, /rest\/v1\/(rpc\/)?thought/)
  await press(/^Reply to Inés/)
  await own.waitFor()
  if ((await own.getAttribute('aria-pressed')) === 'true') throw new Error('The reaction is back')
  read()
})

journey('Search finds people, whole words of one’s own pages first, and what others thought aloud', async (stage) => {
  const { person, another, open, see, write, press } = stage
  const ines = await another('Inés Barrera')
  await ines.person.client.rpc('accept_terms', { _version: '1' })
  await ines.person.client.from('thoughts').insert({ content: 'The barrel is full of rain' })
  const today = new Date().toISOString().slice(0, 10)
  await person.client
    .from('journal_entries')
    .insert({ user_id: person.id, date: today, content: '<p>We rolled the barrel home</p>' })
  await open('/search')
  await write('Search people, pages, thoughts', 'barre')
  await see('Inés Barrera')
  await see('We rolled the barrel home')
  await see('The barrel is full of rain')
  await write('Search people, pages, thoughts', 'zzzz')
  await see('No results for “zzzz”')
  await write('Search people, pages, thoughts', 'barrel')
  await press(/We rolled the barrel home/)
  await see(/yours/)
})
