import assert from 'node:assert/strict'
import { writeLately } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

/** Holds a message until its menu opens. What is pinned also stands above the others. */
async function hold({ page }: Stage, words: string) {
  await page.getByText(words).last().hover()
  await page.mouse.down()
  await page.getByText('Tap the amber plus for every emoji').waitFor()
  await page.mouse.up()
}

/** Closes the sheet that bears this title. */
async function close({ page }: Stage, title: string) {
  await page.keyboard.press('Escape')
  await page.getByRole('heading', { name: title }).waitFor({ state: 'detached' })
}

journey('A message in a circle is liked, changed, pinned, passed on and taken back', async (stage) => {
  const { page, person, open, see, press, write, another } = stage
  const ann = await another('Ann')
  const made = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ann.person.client.rpc('join_circle', { code: made.data?.join_code })
  await writeLately(person, ann.person)
  await person.client.rpc('start_dm', { _peer: ann.person.id })
  await person.client.rpc('create_circle_v2', { circle_name: 'Swimmers' })
  const chat = `/chat/${made.data?.id}?kind=circle&title=Crew`
  await Promise.all([open(chat), ann.open(chat)])

  await write(/^Message #/, 'We meet at five')
  await press('Send')
  await ann.see('We meet at five')
  await hold(ann, 'We meet at five')
  await ann.press('👍')
  await page.getByRole('button', { name: /👍/ }).waitFor()

  await hold(stage, 'We meet at five')
  // Today's question stands above, and may hold any of these words.
  await press(/^Edit$/)
  await write(/^Message #/, 'We meet at six')
  await press('Send')
  await ann.see('We meet at six')
  await ann.see('edited')

  await hold(stage, 'We meet at six')
  await press('Edit history')
  await see('We meet at five')
  await close(stage, 'Edit history')

  await hold(stage, 'We meet at six')
  await press(/^Pin\b/)
  const pinned = ann.page.getByRole('button', { name: 'Pinned: We meet at six' })
  await pinned.waitFor()
  // Another phone of hers hides it, and gives it back.
  const said = await ann.person.client.from('circle_messages').select('id').eq('content', 'We meet at six').single()
  const hidden = { user_id: ann.person.id, scope: 'circle', message_id: said.data?.id }
  const comeBack = () => ann.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await ann.person.client.from('message_hidden').insert(hidden)
  await comeBack()
  await pinned.waitFor({ state: 'detached' })
  await ann.person.client.from('message_hidden').delete().match(hidden)
  await comeBack()
  await pinned.waitFor()

  await hold(stage, 'We meet at six')
  await press(/^Forward$/)
  const goOn = await holdRequests(stage, /rest\/v1\/messages/)
  await press('Forward to Ann')
  await press('Forward to Swimmers')
  await page.getByRole('button', { name: 'Forwarded to Swimmers' }).first().waitFor()
  // Whoever closes the sheet and opens it again sends nothing twice.
  await close(stage, 'Forward to…')
  await hold(stage, 'We meet at six')
  await press(/^Forward$/)
  await page.getByRole('button', { name: 'Forwarded to Swimmers' }).first().waitFor()
  assert.equal(await page.getByRole('button', { name: 'Forward to Ann' }).isDisabled(), true)
  goOn()
  await page.getByRole('button', { name: 'Forwarded to Ann' }).first().waitFor()
  await close(stage, 'Forward to…')

  await hold(ann, 'We meet at six')
  await ann.press(/^Reply$/)
  await ann.see(/^Replying to/)
  await hold(stage, 'We meet at six')
  await press(/^Edit$/)
  await write(/^Message #/, 'We meet at seven')
  await press('Send')
  // It stands as it reads now also above the field of whoever is about to answer it.
  await ann.page.getByText('We meet at six').first().waitFor({ state: 'detached' })
  await hold(stage, 'We meet at seven')
  await press(/Delete for everyone/)
  await ann.page.getByText('We meet at seven').first().waitFor({ state: 'detached' })
  await ann.page.getByText(/^Replying to/).waitFor({ state: 'detached' })
})

journey("Clearing a circle's chat leaves nothing new in its other channels", async (stage) => {
  const { page, person, open, see, press, another } = stage
  const ann = await another('Ann')
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ann.person.client.rpc('join_circle', { code: circle?.join_code })
  const { data: plans } = await person.client.rpc('create_circle_channel', { _circle: circle?.id, _name: 'plans' })
  const say = (content: string, channel_id: string | null) =>
    ann.person.client
      .from('circle_messages')
      .insert({ circle_id: circle?.id, user_id: ann.person.id, channel_id, content })
  await say('Tea at four', null)
  await say('Or a walk', plans)
  await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
  await see('Tea at four')
  const unread = page.getByRole('button', { name: /^#plans.*1/ })
  await unread.waitFor()
  // Whoever only looked in, before anything was there to be read, has it new still.
  const loaded = await holdRequests(stage, new RegExp(`circle_messages.*${plans}`))
  await press(/^#plans/)
  await page.getByPlaceholder('Message #plans…').waitFor()
  await press(/^#general/)
  await unread.waitFor()
  loaded()
  // Taken back, it isn't new any more.
  const walk = ann.person.client.from('circle_messages').update({ deleted_at: new Date().toISOString() })
  await walk.eq('content', 'Or a walk')
  await unread.waitFor({ state: 'detached' })
  await say('Or a swim', plans)
  await unread.waitFor()
  await press('Chat menu')
  await press('Clear chat')
  await unread.waitFor({ state: 'detached' })
  await page.reload()
  await page.getByRole('button', { name: /^#plans/ }).waitFor()
  if (await unread.count()) throw new Error('What was cleared is new again')
})

journey('What is pressed in a chat holds, however late the server answers', async (stage) => {
  const { page, person, open, see, press, another } = stage
  const ann = await another('Ann')
  await writeLately(person, ann.person)
  const { data: chat } = await person.client.rpc('start_dm', { _peer: ann.person.id })
  const own = { conversation_id: chat, user_id: ann.person.id }
  const say = (content: string) => ann.person.client.from('messages').insert({ ...own, content })
  const media_url = `${ann.person.id}/1-notes.txt`
  await ann.person.client.storage.from('chat-media').upload(media_url, 'Bread', { contentType: 'text/plain' })
  await ann.person.client.from('messages').insert({ ...own, media_url })
  await say('Tea at four')
  await open('/messages')
  await press(/^Ann/)
  await see('Tea at four')
  await settled(page)

  // A second tap on a file changes nothing, and whoever leaves has it opened over no other page.
  const saved: string[] = []
  page.on('download', (file) => saved.push(file.suggestedFilename()))
  const openFile = () => page.getByText('Tap to open').click()
  const signed = await holdAnswer(stage, /object\/sign/)
  await openFile()
  await page.getByText('Opening…').click()
  await press('Back')
  await page.getByPlaceholder('Message…').waitFor({ state: 'detached' })
  await signed()
  assert.deepEqual(saved, [])
  await press(/^Ann/)
  const saving = page.waitForEvent('download')
  await openFile()
  await saving

  const read = await holdRequests(stage, /\/rest\/v1\/messages\?/)
  await press('Chat menu')
  await press(/^Clear chat/)
  await page.getByText('Tea at four').filter({ visible: true }).waitFor({ state: 'detached' })
  await say('The door is open')
  await see('The door is open')
  read()
  await settled(page)
  await see('The door is open')

  // Until the second of both is stored, the server still tells of the first.
  const goOn = await holdRequests(stage, /\/blocks\?/)
  const told = page.waitForResponse(/chat_opening/)
  await press('Chat menu')
  await press(/^Block$/)
  await press('Unblock')
  await told
  await page.waitForTimeout(500)
  assert.equal(await page.getByRole('button', { name: 'Unblock' }).count(), 0)
  goOn()

  await hold(stage, 'The door is open')
  await ann.person.client.from('messages').update({ deleted_at: new Date().toISOString() }).match(own)
  await page.getByText('Tap the amber plus for every emoji').waitFor({ state: 'detached' })
})
