import assert from 'node:assert/strict'
import { operate, writeLately } from '../backend/testing.ts'
import { hold, swipe } from './finger.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

/** A little picture that a browser can draw. */
const PHOTO = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

async function newCircle({ person }: Stage, ...others: Stage[]): Promise<string> {
  const { data } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  for (const other of others) await other.person.client.rpc('join_circle', { code: data?.join_code })
  return data?.id ?? ''
}

journey('What goes into a chat arrives once, and what did not go out waits there', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const ben = await ada.another('Ben')
  const circle = await newCircle(ada, ben)
  const chat = `/chat/${circle}?kind=circle&title=Crew`
  await ben.open(chat)
  await open(chat)

  // The answer to the first is lost, not the message.
  await ada.loseAnswer(/circle_messages/)
  await write('Message #general…', 'Tea at five?')
  await press('Send')
  await see('Tea at five?')
  await write('Message #general…', 'Ask @')
  await press('Mention Ben')
  await press('Send')
  await ben.see(/^Ask/)

  await press('Record a voice message')
  await see('0:01')
  await ada.offline()
  await press('Send the recording')
  await see('Upload failed')
  await ada.online()
  await open(chat)
  // Whoever only wants to hear it is asked nothing.
  await press('Play the voice note')
  await page.waitForTimeout(400)
  assert.equal(await page.getByText('Try again').count(), 0)
  await page.getByLabel('Not sent').click()
  await press('Try again')
  await ben.page.getByLabel('Play the voice note').waitFor()

  await press('Photo, file, poll and more')
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press(/^Photo$/)])
  await chooser.setFiles({ name: 'one.png', mimeType: 'image/png', buffer: PHOTO })
  await press('View once')
  await page.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  await ben.see(/tap to view once/)

  // What is said about a photo stands below it, however long that takes.
  await press('Photo, file, poll and more')
  const [second] = await Promise.all([page.waitForEvent('filechooser'), press(/^Photo$/)])
  await second.setFiles({ name: 'two.png', mimeType: 'image/png', buffer: PHOTO })
  const goOn = await holdRequests(ada, /\/storage\//)
  await page.getByRole('dialog').getByRole('button', { name: 'Send' }).click()
  await page.getByText('Send this photo?').waitFor({ state: 'detached' })
  for (const words of ['Look at this!', 'Where are you?']) {
    await write('Message #general…', words)
    await press('Send')
  }
  await page.waitForTimeout(500)
  goOn()
  await ben.see('Where are you?')

  const said = person.client.from('circle_messages').select('content').eq('circle_id', circle)
  const { data } = await said.order('created_at')
  assert.equal(data?.length, 7)
  assert.deepEqual(
    data?.slice(-2).map(({ content }) => content),
    ['Look at this!', 'Where are you?'],
  )
  assert.equal(data?.filter(({ content }) => content === 'Tea at five?').length, 1)
})

journey('On a slow line others read words and stickers as they were sent, also where the chat is left', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const circle = await newCircle(ada)
  await open('/messages')
  await press(/^Crew/)
  const sticker = async (name: string) => {
    await press('Emoji, GIFs and stickers')
    await press(/^Stickers$/)
    await press(`Sticker ${name}`)
    await page.getByRole('dialog').waitFor({ state: 'detached' })
  }
  const say = async (words: string) => {
    await write('Message #general…', words)
    await press('Send')
  }
  const sent = async () => {
    const messages = person.client.from('circle_messages').select('content, media_url').eq('circle_id', circle)
    const { data } = await messages.order('created_at')
    return data?.map(({ content, media_url }) => content ?? (media_url && 'sticker')) ?? []
  }
  await see(/^Say hi/)
  const goOn = await holdRequests(ada, /circle_messages/)
  await say('One')
  await say('Two')
  await sticker('👋')
  await say('Three')
  await see('Three')
  await page.goBack()
  goOn()
  assert.deepEqual(await until(sent, ({ length }) => length === 4), ['One', 'Two', 'sticker', 'Three'])

  // Where the words before it fail, it goes all the same.
  await press(/^Crew/)
  const { promise: isLost, resolve: lose } = Promise.withResolvers<void>()
  await page.route(/circle_messages/, (route) =>
    route.request().postData()?.includes('Four') ? isLost.then(() => route.abort()) : route.fallback(),
  )
  await say('Four')
  await say('Five')
  await sticker('👋')
  lose()
  await see('Not sent. Your message is back in the box.')
  assert.equal((await until(sent, ({ length }) => length === 5)).at(-1), 'sticker')
  assert.equal(await page.getByPlaceholder(/^Message/).inputValue(), 'Four\nFive')
})

journey('A half-written message waits for its writer, who may come to the chat from anywhere', async (ada) => {
  const { person, open, see, press, write, page } = ada
  const ben = await ada.another('Ben')
  const circle = await newCircle(ada, ben)
  await open(`/circle/${circle}`)
  await press('Message Ben')
  await see(/^A 1-on-1 with them opens once/)
  await writeLately(person, ben.person)
  await press('Message Ben')
  await see('Say hi 👋')
  await write('Message…', 'Coming to')
  await untilKept(page, 'Coming to')
  await open(`/circle/${circle}`)
  await press(/^Manage/)
  await page.getByRole('dialog').getByText('Ben', { exact: true }).click()
  await page.getByRole('dialog').getByRole('button', { name: 'Message Ben' }).click()
  await see('Coming to')
  await write('Message…', 'Coming tonight?')
  await press('Send')

  // A paste that is too long is cut, and not in silence.
  await page.getByPlaceholder('Message…').click()
  await page.keyboard.insertText('And then '.repeat(2000))
  await see("That's as long as a message can be. Check that its end is there.")
  await write('Message…', '')

  // The microphone doesn't stay on behind another page. What was said until then waits.
  await page.evaluate(() => {
    const listen = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (wanted) => {
      const heard = await listen(wanted)
      Object.assign(window, { microphone: heard.getTracks()[0] })
      return heard
    }
  })
  await press('Record a voice message')
  await see('0:01')
  await page.goBack()
  await page.waitForFunction(() => (window as { microphone?: MediaStreamTrack }).microphone?.readyState === 'ended')
  await see('Not sent. It waits in its chat.')
  await page.goForward()
  await page.getByLabel('Not sent').waitFor()
  // Nor behind a block.
  await press('Record a voice message')
  await see('0:01')
  await press('Chat menu')
  await press(/^Block$/)
  await page.waitForFunction(() => (window as { microphone?: MediaStreamTrack }).microphone?.readyState === 'ended')
  await press('Unblock')
  await press('Delete the recording')

  await ben.open('/notifications')
  await ben.press(/sent you a message/)
  await ben.see('Coming tonight?')
})

journey('What is written goes into the channel that one sees, also where it has only just opened', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const circle = await newCircle(ada)
  const { data: plans } = await person.client.rpc('create_circle_channel', { _circle: circle, _name: 'plans' })
  const opened = await holdAnswer(ada, /chat_opening/)
  await open(`/chat/${circle}?kind=circle&title=Crew&channel=${plans}`)
  await see('Crew')
  // Nobody knows yet which channel this is.
  assert.equal(await page.getByPlaceholder(/^Message/).count(), 0)
  await opened()
  await write('Message #plans…', 'On Sunday')
  await press('Send')
  await see('On Sunday')

  await press('New channel')
  await write('Channel name', 'wins')
  const listed = await holdRequests(ada, /chat_opening/)
  await press('Create channel')
  await write('Message #wins…', 'I ran 5 km!')
  await press('Send')
  await see('I ran 5 km!')
  listed()
  const said = async () => {
    const messages = person.client.from('circle_messages').select('content, at:circle_channels(name)')
    return (await messages.order('created_at')).data ?? []
  }
  assert.deepEqual(await until(said, ({ length }) => length === 2), [
    { content: 'On Sunday', at: { name: 'plans' } },
    { content: 'I ran 5 km!', at: { name: 'wins' } },
  ])
})

journey('A picture that no browser shows is a file in a chat, and saved by its name', async (ada) => {
  const ben = await ada.another('Ben')
  const circle_id = await newCircle(ada, ben)
  const chat = `/chat/${circle_id}?kind=circle&title=Crew`
  const { client, id: user_id } = ada.person
  const media_url = `${user_id}/1-2.png`
  await client.storage.from('chat-media').upload(media_url, PHOTO, { contentType: 'image/png' })
  await client.from('circle_messages').insert({ circle_id, user_id, content: 'Our boat', media_url })
  await ada.open(chat)
  await ada.press('Photo, file, poll and more')
  const [chooser] = await Promise.all([ada.page.waitForEvent('filechooser'), ada.press(/^File$/)])
  await chooser.setFiles({ name: 'The lake.heic', mimeType: 'image/heic', buffer: Buffer.alloc(4096, 'heic') })
  await ada.see('4 KB · Tap to open')
  // Another one has no address at first, and is broken off once on its way.
  await ben.page.route(/object\/sign\/chat-media/, (route) => route.abort(), { times: 2 })
  await ben.page.route(/1-2\.png/, (route) => route.abort(), { times: 1 })
  await ben.open(chat)
  await ben.see('4 KB · Tap to open')
  await ben.page.locator('img[src*="1-2.png"]').waitFor()
  const saving = ben.page.waitForEvent('download')
  await ben.press('The lake.heic')
  assert.equal((await saving).suggestedFilename(), 'The lake.heic')
})

journey('What somebody takes back, or along with their account, goes from the screens of others', async (stage) => {
  const { page, person, open, see, write, another } = stage
  const ann = await another('Ann')
  await writeLately(person, ann.person)
  const { data: chat } = await person.client.rpc('start_dm', { _peer: ann.person.id })
  const own = { conversation_id: chat, user_id: ann.person.id }
  const media_url = `${ann.person.id}/1-2.png`
  await ann.person.client.storage.from('chat-media').upload(media_url, PHOTO, { contentType: 'image/png' })
  await ann.person.client.from('messages').insert({ ...own, content: 'Our lake', media_url })
  await ann.person.client.from('messages').insert({ ...own, content: 'Good night' })

  await open(`/chat/${chat}?kind=dm&title=Ann`)
  await page.getByText('Our lake').click()
  const large = page.getByRole('dialog', { name: 'Photo' })
  await large.waitFor()
  await ann.person.client
    .from('messages')
    .update({ deleted_at: new Date().toISOString() })
    .match({ ...own, media_url })
  await large.waitFor({ state: 'detached' })

  await see('Good night')
  await write('Message…', 'Sleep well')
  const url = (person.client as unknown as { supabaseUrl: string }).supabaseUrl
  await operate('delete from auth.users where id = $1', [ann.person.id], url)
  await page.getByText('Good night').waitFor({ state: 'detached' })
  await see('They have left Wendlow. Your chat stays here for you.')
  await see('Sleep well')
})

journey('Whoever comes to a chat again from its own screen writes on in the same field', async (ada) => {
  const { page, open, see, press, write, keep } = ada
  const holds = (words: string) =>
    page.waitForFunction(
      (text) => [...document.querySelectorAll('textarea')].find((field) => field.checkVisibility())?.value === text,
      words,
    )
  const url = `/chat/${await newCircle(ada)}?kind=circle&title=Crew`
  const content = { title: 'Who is in?', body: 'Say so', sticky: true, data: { url } }
  await keep({ 'wendlow.browser.notice:crew': JSON.stringify({ identifier: 'crew', at: 0, content }) })
  await open('/messages')
  await press(/^Crew/)
  await write(/^Message #/, 'Tea at five?')
  await press(/Answer$/)
  await press('Who is in?')
  await holds('Tea at five?')
  await press('Send')
  await page.goBack()
  // The circle's page goes back to the chat from which one came, and lays no other one above it.
  await press(/^Chat$/)
  await see('Tea at five?')
  await holds('')
  assert.equal(await page.locator('[aria-label^="Message #"]').count(), 1)

  // Whoever pulls a message aside writes on in the field that is left.
  await swipe(page.getByText('Tea at five?').filter({ visible: true }), { x: 90 })
  await see('Replying to yourself')
  await page.waitForFunction(() => document.activeElement?.getAttribute('aria-label')?.startsWith('Message #'))

  // Whoever leaves the circle there isn't led into a chat that is closed to them.
  await press(/Answer$/)
  await press('Leave circle')
  await press(/^Leave$/)
  await page.waitForURL(/messages$/)
  await page.getByText('Crew').filter({ visible: true }).waitFor({ state: 'detached' })
})

journey("An answer that is gone on with further up stands whole on the circle's page below", async (ada) => {
  const { page, open, see, press, write } = ada
  await open(`/circle/${await newCircle(ada)}`)
  const field = /^Answer first/
  await write(field, 'By the')
  await press(/^Chat$/)
  await press(/Answer$/)
  await write(field, 'By the sea')
  await page.goBack()
  await see(/^Say hi/)
  await page.goBack()
  await page.getByPlaceholder(field).filter({ visible: true }).click()
  await page.keyboard.press('End')
  await page.keyboard.type('!')
  await press(/^Answer$/)
  await see('By the sea!')
})

journey(
  'What goes wrong in one channel is said there, and an edit stays in its own, also from another',
  async (ada) => {
    const { person, page, open, see, press, write, keep } = ada
    const circle = await newCircle(ada)
    const { data: plans } = await person.client.rpc('create_circle_channel', { _circle: circle, _name: 'plans' })
    const url = `/chat/${circle}?kind=circle&title=Crew`
    const content = {
      title: 'Crew',
      body: 'Somebody made plans',
      data: { url: `${url}&channel=${plans}` },
      sticky: true,
    }
    await keep({ 'wendlow.browser.notice:plans': JSON.stringify({ identifier: 'plans', at: 0, content }) })
    await person.client
      .from('circle_messages')
      .insert({ circle_id: circle, user_id: person.id, content: 'Tea at five?' })
    await open(url)
    await hold(page.getByText('Tea at five?').last(), 'Tap the amber plus for every emoji')
    await press(/^Edit$/)
    await page.waitForFunction(() => document.activeElement?.getAttribute('aria-label') === 'Message #general…')
    await press('Somebody made plans')
    await write('Message #plans…', 'Tea at six?')
    await press('Send')
    await page.getByText('Editing message').filter({ visible: true }).waitFor({ state: 'detached' })

    await page.route(/\/storage\//, (route) => route.abort())
    await press('Record a voice message')
    await see('0:01')
    await press('Send the recording')
    await see('Upload failed')
    const shown = page.getByText('Tea at six?').filter({ visible: true })
    assert.equal(await shown.count(), 0)

    const { promise: isBack, resolve: goOn } = Promise.withResolvers<void>()
    await page.route(/\/storage\//, (route) => isBack.then(() => route.abort()))
    await press('Record a voice message')
    await see('0:01')
    await press('Send the recording')
    await page.getByText('Upload failed').waitFor({ state: 'detached' })
    await page.goBack()
    await see('Tea at six?')
    goOn()
    await see('Upload failed')
    await page.waitForTimeout(300)
    await see('Upload failed')
  },
)

journey('The new words of a message that are refused after its chat was left are back in it', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const circle = await newCircle(ada)
  await person.client.from('circle_messages').insert({ circle_id: circle, user_id: person.id, content: 'Tea at five?' })
  await open('/messages')
  await press(/^Crew/)
  await hold(page.getByText('Tea at five?', { exact: true }).last(), 'Tap the amber plus for every emoji')
  await press(/^Edit$/)
  await see('Editing message')
  const { promise: isLeft, resolve: leave } = Promise.withResolvers<void>()
  await page.route(/circle_messages\?id=/, (route) => isLeft.then(() => route.abort()))
  await write(/^Message/, 'Tea at six?')
  await press('Send')
  await page.goBack()
  leave()
  await see('Edit did not save. Try again.')
  await press(/^Crew/)
  await see('Editing message')
  assert.equal(await page.getByPlaceholder(/^Message/).inputValue(), 'Tea at six?')
})

journey('Emoji are what was tapped, also where the GIFs come late or one is tapped three times', async (ada) => {
  const { page, open, see, press, write, keep } = ada
  const circle = await newCircle(ada)
  const picked = ['😂', '👍', '❤️', '🙏'].map((emoji, at) => [emoji, { emoji, count: 1, lastUsedAt: 9 - at }])
  await keep({
    'wendlow.picker.tab': 'gifs',
    'wendlow.emojiUsage.v1': JSON.stringify(Object.fromEntries(picked)),
  })
  const gifs = page.getByRole('tab', { name: 'GIFs' })
  const search = page.getByPlaceholder('Search emoji')
  const openSheet = () => press('Emoji, GIFs and stickers')

  // Opened in a tunnel, and once more with a line that is slow.
  await page.route(/gif-search/, (route) => route.abort())
  await open(`/chat/${circle}?kind=circle&title=Crew`)
  await openSheet()
  await search.waitFor()
  await page.keyboard.press('Escape')
  await search.waitFor({ state: 'detached' })
  await page.unroute(/gif-search/)
  const release = await holdRequests(ada, /gif-search/)
  await openSheet()
  await write('Search emoji', 'hap')
  release()
  await gifs.waitFor()
  assert.equal(await search.inputValue(), 'hap')
  await press('Clear search')
  // However far down somebody has looked, what they search for begins at the top.
  await press('Flags')
  await page.getByRole('button', { name: /^flag/ }).first().waitFor()
  await write('Search emoji', 'face')
  const heading = page.getByText(/\d+ found/i)
  await heading.waitFor()
  const fieldAt = (await search.boundingBox())?.y ?? 0
  assert.ok(((await heading.boundingBox())?.y ?? -1) > fieldAt, 'the search begins in the middle')
  await press('Clear search')

  const prayer = page.getByRole('button', { name: 'folded hands' }).first()
  const { x = 0, y = 0 } = (await prayer.boundingBox()) ?? {}
  for (const _ of '123') {
    await page.mouse.click(x + 9, y + 9)
    await page.waitForTimeout(250)
  }
  await page.keyboard.press('Escape')
  await search.waitFor({ state: 'detached' })
  assert.equal(await page.getByPlaceholder(/^Message/).inputValue(), '🙏🙏🙏')

  // Whoever has touched nothing there comes to the pane that they chose last.
  const releaseAgain = await holdRequests(ada, /gif-search/)
  await open(`/chat/${circle}?kind=circle&title=Crew`)
  await openSheet()
  await search.waitFor()
  releaseAgain()
  await see('Powered by KLIPY')

  // Stickers stay under the finger as well.
  const releaseStickers = await holdRequests(ada, /gif-search/)
  await open(`/chat/${circle}?kind=circle&title=Crew`)
  await openSheet()
  await press(/^Stickers$/)
  const sticker = page.getByRole('button', { name: 'Sticker 👍' })
  await sticker.waitFor()
  const before = await sticker.boundingBox()
  releaseStickers()
  await page.getByRole('tab', { name: 'More stickers' }).waitFor()
  assert.deepEqual(await sticker.boundingBox(), before)
  await press(/^GIFs$/)
  await see('Powered by KLIPY')

  // A new search doesn't say that the last one failed.
  const failure = page.getByText("Couldn't load GIFs.")
  await page.route(/gif-search/, (route) => route.abort())
  await write('Search KLIPY', 'cat')
  await failure.waitFor()
  await page.unroute(/gif-search/)
  const find = await holdRequests(ada, /gif-search/)
  await write('Search KLIPY', 'dog')
  await failure.waitFor({ state: 'detached' })
  find()
})
