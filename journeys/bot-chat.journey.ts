import assert from 'node:assert/strict'
import type { Person } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { hold } from './finger.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

/** A little picture that a browser can draw. */
const CUP = Buffer.from(
  'iVBORw0KGgoAAAANSUhEUgAAAAEAAAABCAYAAAAfFcSJAAAADUlEQVR42mNkYPhfDwAChwGA60e6kgAAAABJRU5ErkJggg==',
  'base64',
)

type Update = {
  update_id: number
  message?: { text: string; chat: { id: string } }
  callback_query?: { id: string; data: string }
}

/** The program of a new bot, which does everything through the interface for bots. */
async function newBot({ id, client }: Person) {
  const username = `tea_${id.slice(0, 8)}_bot`
  const { data } = await client.rpc('create_bot', {
    _username: username,
    _name: 'Tea time',
    _description: 'Asks about tea.',
  })
  const { supabaseUrl } = client as unknown as { supabaseUrl: string }
  let offset = 0
  const call = async <T>(method: string, fields: Record<string, unknown> | FormData = {}): Promise<T> => {
    const isForm = fields instanceof FormData
    const answer = await fetch(`${supabaseUrl}/functions/v1/bot-api/${method}`, {
      method: 'POST',
      headers: { authorization: `Bearer ${data[0].token}`, ...(!isForm && { 'content-type': 'application/json' }) },
      body: isForm ? fields : JSON.stringify(fields),
    })
    const { ok, result, description } = await answer.json()
    assert.ok(ok, description)
    return result
  }
  const hears = async (): Promise<Update> => {
    const [update] = await call<Update[]>('getUpdates', { offset, timeout: 20 })
    assert.ok(update, 'the bot heard nothing')
    offset = update.update_id + 1
    return update
  }
  return { username, call, hears }
}

journey('Somebody writes with a bot, answers its questions and blocks it', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const ben = await ada.another('Ben')
  const bot = await newBot(ben.person)
  await bot.call('setMyCommands', { commands: [{ command: 'help', description: 'What I can do' }] })
  const { data: chat_id } = await person.client.rpc('bot_open_chat', { _username: bot.username })
  const botSays = (text: string, reply_markup?: object) => bot.call('sendMessage', { chat_id, text, reply_markup })

  await botSays('Hello Ada')
  await open('/messages')
  await press('Tea time, a bot, new message')
  await see(`@${bot.username} · made by Ben`)
  await see('Asks about tea.')
  await see('Hello Ada')

  // The answer is lost, not the message: it shows, and leaves the field.
  const field = page.getByPlaceholder('Write to the bot')
  await ada.loseAnswer(/bot_send/)
  await write('Write to the bot', 'Tea at five?')
  await press('Send')
  await see('Not sent. Your words are still here; try again.')
  await page.getByText('Not sent. Your words are still here; try again.').waitFor({ state: 'hidden' })
  assert.equal(await field.inputValue(), '')
  assert.equal((await bot.hears()).message?.text, 'Tea at five?')

  // Sent once more with other words, which don't arrive: the chat brings the first, and the newer ones stay to be sent.
  const news = /bot_messages\?/
  await page.route(news, (route) => route.abort())
  await ada.loseAnswer(/bot_send/)
  await write('Write to the bot', 'With milk')
  await press('Send')
  await see(/^Not sent/)
  await page.reload()
  await page.waitForFunction(() => document.querySelector('textarea')?.value === 'With milk')
  await page.route(/bot_send/, (route) => route.abort(), { times: 1 })
  await write('Write to the bot', 'With milk, please')
  await press('Send')
  await see(/^Not sent/)
  await page.unroute(news)
  await page.getByText('With milk', { exact: true }).waitFor()
  assert.equal(await field.inputValue(), 'With milk, please')
  await press('Send')
  await see(/^edited /)
  assert.equal((await bot.hears()).message?.text, 'With milk, please')
  assert.ok('edited_message' in (await bot.hears()))

  const { message_id } = await bot.call<{ message_id: string }>('sendMessage', { chat_id, text: 'Or coffee?' })
  await hold(page.getByText('Or coffee?', { exact: true }), 'Reply')
  await press('Reply')
  await see('Replying to Tea time')
  await bot.call('deleteMessage', { chat_id, message_id })
  await page.getByText('Replying to Tea time').waitFor({ state: 'detached' })

  await write('Write to the bot', '/he')
  await press('/help: What I can do')
  assert.equal((await bot.hears()).message?.text, '/help')
  await botSays('Which tea?', { keyboard: [['Green', 'Black']], one_time_keyboard: true })
  await press('Green')
  await page.getByRole('button', { name: 'Black' }).waitFor({ state: 'hidden' })
  assert.equal((await bot.hears()).message?.text, 'Green')

  const photo = new FormData()
  photo.set('chat_id', chat_id)
  photo.set('photo', new Blob([CUP]), 'cup.png')
  photo.set('caption', 'This cup?')
  photo.set('reply_markup', JSON.stringify({ inline_keyboard: [[{ text: 'That one', callback_data: 'cup' }]] }))
  await bot.call('sendPhoto', photo)
  const [shown] = await Promise.all([
    page.context().waitForEvent('page'),
    page.getByRole('button', { name: 'Photo: This cup?. Tap to open' }).click(),
  ])
  await shown.close()
  await press('That one')
  const { callback_query } = await bot.hears()
  assert.equal(callback_query?.data, 'cup')
  await bot.call('answerCallbackQuery', { callback_query_id: callback_query?.id, text: 'At five then' })
  await see('At five then')

  await hold(page.getByText('Green', { exact: true }), 'Change it')
  await press('Change it')
  await write('Change your message', 'Black, please')
  await press('Save the change')
  await see('Black, please')
  assert.ok('edited_message' in (await bot.hears()))

  // Blocking doesn't wait for anything else that is on its way.
  await press('Bot options')
  const muted = await holdAnswer(ada, /bot_chat_set/)
  await press('Mute')
  await press('Block this bot')
  await see("You blocked this bot. It can't write to you.")
  await muted()
  await press('Unblock')
  await write('Write to the bot', 'Back again')
  await press('Send')
  assert.equal((await bot.hears()).message?.text, 'Back again')
  await open('/messages')
  await see('You: Back again')
  await page.getByRole('button', { name: 'Tea time, a bot. You: Back again' }).waitFor()
})

journey(
  'On a slow line a chat with a bot shows what is on its way, also to whoever left and came back',
  async (ada) => {
    const { person, page, open, see, press, write } = ada
    const bot = await newBot(person)
    await person.client.rpc('bot_open_chat', { _username: bot.username })
    const comeBack = async () => {
      await press('Back')
      await press(/^Tea time, a bot/)
    }
    await open('/messages')
    await press(/^Tea time, a bot/)
    const goOn = await holdRequests(ada, /bot_send/)
    await write('Write to the bot', 'Green')
    await press('Send')
    await comeBack()
    await see('Green')
    goOn()
    await settled(page)

    await hold(page.getByText('Green', { exact: true }), 'Change it')
    await press('Change it')
    await write('Change your message', 'Black')
    const changed = await holdAnswer(ada, /bot_edit_mine/)
    await press('Save the change')
    const stop = page.getByRole('button', { name: 'Stop changing it' })
    assert.ok(await stop.isDisabled(), 'It would stop nothing')
    await comeBack()
    assert.ok(await stop.isDisabled(), 'It would stop nothing')
    await changed()
    await stop.waitFor({ state: 'detached' })

    // What is chosen doesn't go twice either, and a command from the list waits for it.
    const { data: chat_id } = await person.client.rpc('bot_open_chat', { _username: bot.username })
    await bot.call('setMyCommands', { commands: [{ command: 'help', description: 'What I can do' }] })
    const asked = { keyboard: [['Yes please']] }
    await bot.call('sendMessage', { chat_id, text: 'With milk?', reply_markup: asked })
    const yes = page.getByRole('button', { name: 'Yes please' })
    const send = await holdRequests(ada, /bot_send/)
    await yes.click()
    await comeBack()
    await yes.waitFor()
    assert.ok(await yes.isDisabled(), 'It would go twice')
    await see('Yes please')
    await press("The bot's commands")
    const help = page.getByRole('button', { name: '/help: What I can do' })
    assert.ok(await help.isDisabled(), 'It would go nowhere')
    send()
    await help.click()
    const mine = async () => {
      const said = person.client.from('bot_messages').select('body').eq('from_bot', false).order('created_at')
      return (await said).data?.map(({ body }) => body)
    }
    const all = await until(mine, (bodies) => !!bodies?.includes('/help'))
    assert.deepEqual(all, ['Black', 'Yes please', '/help'])

    // A button whose press fails later on says so wherever one is by then.
    const order = { inline_keyboard: [[{ text: 'Order tea', callback_data: 'tea' }]] }
    await bot.call('sendMessage', { chat_id, text: 'Anything else?', reply_markup: order })
    await page.route(/bot_press/, (route) => route.fulfill({ status: 500, json: { message: 'broken' } }))
    const pressed = await holdRequests(ada, /bot_press/)
    await press('Order tea')
    await press('Back')
    pressed()
    await see("That didn't go through. Try again.")
    await press(/^Tea time, a bot/)

    await press('Bot options')
    const muted = await holdAnswer(ada, /bot_chat_set/)
    await press('Mute')
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await press('Bot options')
    await muted()
    await press('Unmute')
  },
)
