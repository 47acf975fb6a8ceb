/*
 * Plays both sides of a bot against a running backend: the maker's program calls methods over HTTP
 * with the bot's token, while the people act through database functions with their own clients.
 * Before each test two new people, a bot and an open chat are put into shared variables, which the
 * helpers read when called. So the helpers work only once that setup has run, and the tests can't
 * run side by side. Outcomes are checked in the answers, in the messages the reader can see and in
 * the stored files.
 */
import sharp from 'sharp'
import { newPerson, operate, type Person, runDue } from '../testing.ts'

let maker: Person
let reader: Person
let bot: { bot_id: string; token: string }
let chat: string

/**
 * Throws on an error, so a step that fails ends the test there instead of passing on an empty
 * result.
 */
const rpc = async (who: Person, name: string, args: object = {}) => {
  const { data, error } = await who.client.rpc(name, args)
  if (error) throw new Error(error.message)
  return data
}
type Fields = Record<string, unknown>
/**
 * The default token is read at each call and so belongs to the current test's bot. A form gets no
 * content type here, because `fetch` has to add the one with the boundary it chose. The HTTP
 * status isn't looked at: refusals come back as plain values to compare.
 */
async function api(method: string, fields: Fields | FormData = {}, token = bot.token) {
  const isForm = fields instanceof FormData
  const answer = await fetch(`${process.env.BACKEND_URL}/functions/v1/bot-api/${method}`, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}`, ...(!isForm && { 'content-type': 'application/json' }) },
    body: isForm ? fields : JSON.stringify(fields),
  })
  return answer.json()
}
const formOf = (fields: Record<string, string | Blob>) => {
  const form = new FormData()
  for (const [name, value] of Object.entries(fields)) form.append(name, value)
  return form
}
/**
 * The bytes are a PNG but the label says `text/plain`. As the photo test expects `image/png`, the
 * kind has to be found in the bytes, not taken from the sender.
 */
const picture = async (width = 40, height = 30) => {
  const bytes = await sharp({ create: { width, height, channels: 3, background: '#c63' } })
    .png()
    .toBuffer()
  return new Blob([new Uint8Array(bytes)], { type: 'text/plain' })
}
/** Whoever looks into it works out its styles for a minute. */
const slowDrawing = () => {
  // 3000 rules of eight nested `g` meet 100,000 elements that lie 200 groups deep, so the work
  // multiplies while the text stays under half a megabyte. That is far below the 11 MB refused
  // elsewhere as too large, so size alone doesn't stop it.
  const styles = 'g g g g g g g g{fill:red}'.repeat(3000)
  const inside = `${'<g>'.repeat(200)}${'<g/>'.repeat(1e5)}${'</g>'.repeat(200)}`
  return new Blob([`<svg xmlns="http://www.w3.org/2000/svg"><style>${styles}</style>${inside}</svg>`])
}
const say = (body: string) => rpc(reader, 'bot_send', { _chat: chat, _body: body })
/**
 * Oldest first, since the tests compare by position. A query that fails looks like an empty chat
 * here.
 */
const stored = async () => (await reader.client.from('bot_messages').select().order('created_at')).data ?? []
/**
 * Paths begin with the reader's id, so files left by other tests don't count.
 */
const files = () => operate(`select owner, name from storage.objects where name like $1`, [`${reader.id}/%`])

beforeEach(async () => {
  ;[maker, reader] = await Promise.all([newPerson(undefined, 'Mia'), newPerson(undefined, 'Rui')])
  // Random, so that bots of earlier tests in the same database don't hold the name already.
  const _username = `b${crypto.randomUUID().slice(0, 8)}_bot`
  ;[bot] = await rpc(maker, 'create_bot', { _username, _name: 'Tea' })
  chat = await rpc(reader, 'bot_open_chat', { _username })
})

test('a program meets people by their chat and display name alone', async () => {
  await say('Hi')
  const sent = formOf({ chat_id: chat, photo: await picture(), caption: 'Look' })
  const buttons = { inline_keyboard: [[{ text: 'Yes', callback_data: 'y' }]] }
  const { result: photo } = await api('sendPhoto', sent)
  await api('editMessageReplyMarkup', { chat_id: chat, message_id: photo.message_id, reply_markup: buttons })
  await rpc(reader, 'bot_press', { _message: photo.message_id, _data: 'y' })
  const { result: updates } = await api('getUpdates')
  // The numbers count what people did: the greeting is 1 and the press is 2, while the bot's own
  // photo between them makes no update.
  expect(updates).toMatchObject([
    { update_id: 1, message: { text: 'Hi', from: { id: chat, first_name: 'Rui' }, chat: { id: chat } } },
    { update_id: 2, callback_query: { data: 'y', message: { caption: 'Look', reply_markup: buttons } } },
  ])
  // Searched as one text, so that the reader's id or username is noticed in whatever field it
  // might appear.
  const everything = JSON.stringify([photo, updates, await api('getChat', { chat_id: chat }), await api('getMe')])
  const { data: who } = await reader.client.from('users').select('username').eq('id', reader.id).single()
  expect(everything).not.toContain(reader.id)
  expect(everything).not.toContain(who?.username)
})

test('a photo lies in the folder of its reader, who alone opens it, and goes with its message', async () => {
  const { result } = await api('sendPhoto', formOf({ chat_id: chat, photo: await picture() }))
  const [{ media }] = await stored()
  expect(media).toMatchObject({ kind: 'photo', mime: 'image/png', width: 40, height: 30 })
  expect(await files()).toEqual([{ owner: reader.id, name: media.path }])
  // Gives null where signing is refused, which is how the test sees that even the bot's maker
  // can't open the photo.
  const sign = async (who: Person) => (await who.client.storage.from('bot-media').createSignedUrl(media.path, 60)).data
  expect(await sign(maker)).toBeNull()
  expect((await fetch((await sign(reader))?.signedUrl ?? '')).headers.get('content-type')).toBe('image/png')
  // A second file shows that deleting a message takes its own file only: one of the two is left
  // afterwards. The deleted message keeps its row, with `deleted_at` set and `media` emptied.
  await api('sendDocument', formOf({ chat_id: chat, document: new Blob(['%PDF-1.4']) }))
  await api('deleteMessage', { chat_id: chat, message_id: result.message_id })
  expect(await stored()).toMatchObject([
    { media: null, deleted_at: expect.any(String) },
    { media: { kind: 'document' } },
  ])
  expect(await files()).toHaveLength(1)
  await rpc(maker, 'bot_delete', { _bot: bot.bot_id })
  await runDue()
  expect(await files()).toEqual([])
})

// The fields come from functions because the table is built while the file loads, before there is
// a chat. Some cases sit just past a limit: 9990 by 20 pixels has no side above 10000, but the sum
// is 10010; 101 buttons are one too many; and 300 spaces with an x are refused as a description,
// though trimmed they would be one letter. `%#` adds the case's index, as method names repeat.
test.each<[string, () => Promise<Fields | FormData>, RegExp]>([
  ['sendPhoto', async () => ({ chat_id: chat, photo: 'https://example.com/a.jpg' }), /upload the file itself/],
  ['sendPhoto', async () => formOf({ chat_id: chat, photo: new Blob(['%PDF-1.4']) }), /JPEG, PNG, WebP or GIF$/],
  ['sendDocument', async () => formOf({ chat_id: chat, document: new Blob(['<svg/>']) }), /or a PDF$/],
  ['sendPhoto', async () => formOf({ chat_id: chat, photo: await picture(9990, 20) }), /larger than 10000 pixels/],
  ['sendPhoto', async () => formOf({ chat_id: crypto.randomUUID(), photo: await picture() }), /chat not found/],
  ['sendDocument', async () => formOf({ chat_id: chat, document: new Blob([new Uint8Array(11e6)]) }), /too large/],
  ['sendMessage', async () => ({ chat_id: chat, text: ' ' }), /text is empty/],
  ['sendMessage', async () => ({ chat_id: chat, text: 'a\u0000b' }), /wrong form/],
  ['sendMessage', async () => ({ chat_id: chat, text: 'x', reply_markup: { inline_keyboard: ['a'] } }), /list of rows/],
  ['sendMessage', async () => ({ chat_id: chat, text: 'x', reply_markup: { keyboard: [[5]] } }), /needs a text/],
  [
    'sendMessage',
    async () => ({ chat_id: chat, text: 'x', reply_markup: { inline_keyboard: [[{ text: 'a', url: 'b' }]] } }),
    /needs callback_data/,
  ],
  [
    'sendMessage',
    async () => ({ chat_id: chat, text: 'x', reply_markup: { keyboard: [Array(101).fill('a')] } }),
    /more than 100 buttons/,
  ],
  ['sendMessage', async () => formOf({ chat_id: chat, text: 'x', reply_markup: '['.repeat(1e5) }), /wrong form/],
  ['sendDocument', async () => formOf({ chat_id: chat, document: slowDrawing() }), /or a PDF$/],
  [
    'setMyCommands',
    async () => ({ commands: [{ command: 'tea', description: `${' '.repeat(300)}x` }] }),
    /^Bad Request: commands/,
  ],
  ['setMyCommands', async () => ({ commands: [{ command: 'Tea time', description: 'x' }] }), /^Bad Request: commands/],
  ['getUpdates', async () => ({ offset: 'x' }), /wrong form/],
  ['banChatMember', async () => ({}), /no such method/],
])('%s refuses what the phone could not show (%#)', async (method, fields, why) => {
  expect(await api(method, await fields())).toEqual({
    ok: false,
    error_code: expect.any(Number),
    description: expect.stringMatching(why),
  })
  // A refusal must leave nothing behind, neither a message nor a file that was stored before the
  // check failed.
  expect([await stored(), await files()]).toEqual([[], []])
})

test('quick replies and commands reach the phone in its own form', async () => {
  // A button may be a bare text or an object, and both are stored as text. The empty row is
  // dropped.
  const keyboard = [['Yes', { text: 'No' }], []]
  await api('sendMessage', { chat_id: chat, text: '1', reply_markup: { keyboard, one_time_keyboard: true } })
  // The same field is also taken as JSON text, the only way a form can carry it.
  await api('sendMessage', { chat_id: chat, text: '2', reply_markup: JSON.stringify({ remove_keyboard: true }) })
  expect((await stored()).map(({ reply_keyboard }) => reply_keyboard)).toEqual([
    { rows: [['Yes', 'No']], one_time: true, placeholder: null },
    { remove: true },
  ])
  const commands = [{ command: 'tea', description: 'Makes tea' }]
  expect(await api('setMyCommands', { commands })).toEqual({ ok: true, result: true })
  expect(await api('getMyCommands')).toEqual({ ok: true, result: commands })
})

test('an edit keeps what it does not name, and a bot changes only what is its own', async () => {
  const reply_markup = { inline_keyboard: [[{ text: 'Yes', callback_data: 'y' }]] }
  const { result } = await api('sendMessage', { chat_id: chat, text: 'Tea?', reply_markup })
  const own = { chat_id: chat, message_id: result.message_id }
  // Names only the text, so the buttons stay. The next edit is one of the buttons themselves, and
  // leaving them out there removes them.
  await api('editMessageText', { ...own, text: 'Coffee?' })
  expect(await stored()).toMatchObject([{ body: 'Coffee?', buttons: [[{ text: 'Yes', data: 'y' }]] }])
  await api('editMessageReplyMarkup', own)
  expect(await stored()).toMatchObject([{ body: 'Coffee?', buttons: null }])
  // This message is the reader's. Being in the bot's chat isn't enough for the bot to edit or
  // delete it.
  const message_id = await say('Hi')
  for (const method of ['editMessageText', 'deleteMessage']) {
    expect(await api(method, { chat_id: chat, message_id, text: 'x' })).toMatchObject({ error_code: 400 })
  }
})

test('who waits hears at once, reads everything once, and gives way to the next one', async () => {
  const first = api('getUpdates', { timeout: 20 })
  // Gives the first call time to be waiting before the second takes its place; otherwise either
  // could be the one that gets 409.
  await new Promise((done) => setTimeout(done, 200))
  const second = api('getUpdates', { timeout: 20 })
  expect(await first).toMatchObject({ ok: false, error_code: 409 })
  const begun = Date.now()
  await say('One')
  expect(await second).toMatchObject({ result: [{ update_id: 1 }] })
  // The call may wait 20 seconds, so an answer within 5 shows that the message woke it, not the
  // end of its wait.
  expect(Date.now() - begun).toBeLessThan(5000)
  await say('Two')
  // It is greater than every number.
  expect(await api('getUpdates', { offset: 'NaN' })).toMatchObject({ error_code: 400 })
  // An offset asks for updates from that number on: 2 leaves out the first, and 3 finds nothing
  // and, without a timeout, returns an empty list.
  expect(await api('getUpdates', { offset: 2 })).toMatchObject({ result: [{ update_id: 2, message: { text: 'Two' } }] })
  expect(await api('getUpdates', { offset: 3 })).toEqual({ ok: true, result: [] })
  const third = api('getUpdates', { timeout: 20 })
  await new Promise((done) => setTimeout(done, 200))
  // A new token also ends a call that is already waiting with the old one.
  await rpc(maker, 'bot_new_token', { _bot: bot.bot_id })
  expect(await third).toMatchObject({ ok: false, error_code: 401 })
})

test('a bot reaches nobody who blocked it, who never opened it, or while it may not work', async () => {
  const send = () => api('sendMessage', { chat_id: chat, text: 'Hi' })
  const stranger = await newPerson()
  const [other] = await rpc(stranger, 'create_bot', { _username: `b${Date.now()}_bot`, _name: 'Spy' })
  // The token is valid, but this bot was never opened by the reader. Knowing the chat's id doesn't
  // help it.
  expect(await api('sendMessage', { chat_id: chat, text: 'Hi' }, other.token)).toMatchObject({ error_code: 400 })
  // The block is on the maker as a person, and it holds for their bot too, even for looking up the
  // chat.
  await reader.client.from('blocks').insert({ blocker_id: reader.id, blocked_id: maker.id })
  expect(await send()).toMatchObject({ error_code: 403, description: expect.stringContaining('blocked by the user') })
  expect(await api('getChat', { chat_id: chat })).toMatchObject({ error_code: 403 })
  await rpc(reader, 'bot_chat_set', { _chat: chat, _blocked: false })
  expect(await send()).toMatchObject({ ok: true })
  // A paused bot is refused with 403, a revoked one with 401, the code a replaced token gets as
  // well.
  await rpc(maker, 'bot_set_status', { _bot: bot.bot_id, _status: 'paused' })
  expect(await send()).toMatchObject({ error_code: 403 })
  await rpc(maker, 'bot_set_status', { _bot: bot.bot_id, _status: 'revoked' })
  expect(await send()).toMatchObject({ error_code: 401 })
})

test('the announced limits hold', async () => {
  // Sets the counters directly, so that a limit is reached without sending hundreds of messages.
  const set = (sql: string) => operate(`update bot_keys set ${sql} where bot_id = $1`, [bot.bot_id])
  const send = () => api('sendMessage', { chat_id: chat, text: 'Hi' })
  // The next message is the 200th and passes; the one after it is refused.
  await set('day_messages = 199')
  expect(await send()).toMatchObject({ ok: true })
  expect(await send()).toMatchObject({ error_code: 429, parameters: { retry_after: expect.any(Number) } })
  // With an age of eight days the bot may send more: the same count no longer stops it.
  await operate(`update bots set created_at = now() - interval '8 days' where id = $1`, [bot.bot_id])
  expect(await send()).toMatchObject({ ok: true })
  await set('day_bytes = 200 * 1024 * 1024')
  expect(await api('sendPhoto', formOf({ chat_id: chat, photo: await picture() }))).toMatchObject({ error_code: 429 })
  // The counted second lies ahead, so the full count still applies when the call arrives, however
  // slow the test runs.
  await set(`second_calls = 30, second_at = now() + interval '5 seconds'`)
  expect(await send()).toMatchObject({ error_code: 429, parameters: { retry_after: 1 } })
})

test('a bot uploads three files at a time', async () => {
  // Gets its real value at once, as a promise runs its function while it is being made. Calling it
  // later lets the three held bodies end.
  let finish = () => {}
  const finished = new Promise<void>((done) => {
    finish = done
  })
  const upload = () =>
    fetch(`${process.env.BACKEND_URL}/functions/v1/bot-api/sendPhoto`, {
      method: 'POST',
      headers: { authorization: `Bearer ${bot.token}`, 'content-type': 'multipart/form-data; boundary=x' },
      // The beginning of a form, and for now no more.
      body: new ReadableStream({
        async start(stream) {
          stream.enqueue(new TextEncoder().encode('--x\r\n'))
          await finished
          stream.close()
        },
      }),
      duplex: 'half',
    } as RequestInit)
  const slow = [upload(), upload(), upload()]
  // The three uploads have to be under way before the fourth is tried.
  await new Promise((done) => setTimeout(done, 300))
  const photo = async () => api('sendPhoto', formOf({ chat_id: chat, photo: await picture() }))
  expect(await photo()).toMatchObject({ error_code: 429 })
  finish()
  // What the cut-off forms are answered doesn't matter, but the answers must be in before the last
  // photo, which needs a free place.
  await Promise.all(slow)
  expect(await photo()).toMatchObject({ ok: true })
})

/** What a maker knows: the address, their token, and the card "For your code". */
async function teaBot(address: string, token: string, photo: Blob): Promise<{ seen: string; end: string }> {
  const seen: unknown[] = []
  const post = async (method: string, body: string | FormData) => {
    const headers: Record<string, string> = { Authorization: `Bearer ${token}` }
    if (typeof body === 'string') headers['Content-Type'] = 'application/json'
    const answer = await (await fetch(`${address}/${method}`, { method: 'POST', headers, body })).json()
    seen.push(answer)
    return answer
  }
  // The loop has one way out, a refused `getUpdates`. Until then each round asks from one past the
  // last update handled, so none is handled twice: after update 1 it asks from 2.
  for (let offset = 0; ; ) {
    const { ok, description, result } = await post('getUpdates', JSON.stringify({ offset, timeout: 20 }))
    if (!ok) return { seen: JSON.stringify(seen), end: description }
    for (const { update_id, message, callback_query } of result) {
      offset = update_id + 1
      if (message) {
        const form = new FormData()
        form.append('chat_id', message.chat.id)
        form.append('photo', photo, 'tea.png')
        form.append('caption', 'A cup?')
        form.append('reply_markup', JSON.stringify({ inline_keyboard: [[{ text: 'Please', callback_data: 'cup' }]] }))
        await post('sendPhoto', form)
      }
      if (callback_query) {
        const answer = { callback_query_id: callback_query.id, text: 'It is on its way' }
        await post('answerCallbackQuery', JSON.stringify(answer))
      }
    }
  }
}

test('a program sends a photo with a button, answers the tap, and ends with its token', async () => {
  // Not awaited here, since the program ends only when its token does. It runs beside the steps
  // below.
  const running = teaBot(`${process.env.BACKEND_URL}/functions/v1/bot-api`, bot.token, await picture())
  // Has no limit of its own; if nothing turns up, only the test's time limit ends it.
  const until = async <T>(look: () => Promise<T | undefined>): Promise<T> => {
    for (;;) {
      const found = await look()
      if (found) return found
      await new Promise((done) => setTimeout(done, 100))
    }
  }
  await say('Good morning')
  // The reader's own greeting is stored in the same chat, so the sender has to be checked.
  const offer = await until(async () => (await stored()).find((said) => said.from_bot))
  expect(offer).toMatchObject({
    body: 'A cup?',
    media: { kind: 'photo' },
    buttons: [[{ text: 'Please', data: 'cup' }]],
  })
  await rpc(reader, 'bot_press', { _message: offer.id, _data: 'cup' })
  // An empty list would count as found, so it is turned into `undefined` and asked for again.
  const [answer] = await until(async () => {
    const { answers } = await rpc(reader, 'bot_chat_live', { _chat: chat })
    return answers.length > 0 ? answers : undefined
  })
  expect(answer).toEqual({ message_id: offer.id, data: 'cup', text: 'It is on its way', show_alert: false })
  // Ends the program's loop, without which `running` would never settle.
  await rpc(maker, 'bot_new_token', { _bot: bot.bot_id })
  const { seen, end } = await running
  expect(end).toBe('Unauthorized')
  expect(seen).not.toContain(reader.id)
})
