import assert from 'node:assert/strict'
import { operate, type Person } from '../backend/testing.ts'
import { journey } from './stage.ts'

const COMMANDS = [
  { command: 'help', description: 'What I can do' },
  { command: 'stop', description: 'No more tea' },
]

/** One statement of the operator's on the backend of this person's phone. */
const operateFor = ({ client }: Person, sql: string, params: unknown[]) =>
  operate(sql, params, (client as unknown as { supabaseUrl: string }).supabaseUrl)

async function newBot(maker: Person): Promise<string> {
  const username = `tea_${maker.id.slice(0, 8)}_bot`
  await maker.client.rpc('create_bot', { _username: username, _name: 'Tea time', _description: 'Asks about tea.' })
  await operateFor(maker, 'update bots set commands = $2 where username = $1', [username, JSON.stringify(COMMANDS)])
  return username
}

journey('Somebody writes with a bot, answers its questions and blocks it', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const ben = await ada.another('Ben')
  const username = await newBot(ben.person)
  const { data: chat } = await person.client.rpc('bot_open_chat', { _username: username })
  const botSays = (body: string, more: { buttons?: object; keyboard?: object } = {}) =>
    operateFor(
      person,
      `insert into bot_messages (chat_id, user_id, from_bot, body, buttons, reply_keyboard) values ($1, $2, true, $3, $4, $5)`,
      [chat, person.id, body, JSON.stringify(more.buttons ?? null), JSON.stringify(more.keyboard ?? null)],
    )
  /** Until the bot has these words, as the newest. */
  const hears = async (words: string) => {
    const mine = person.client.from('bot_messages').select('body').eq('from_bot', false)
    for (let last = ''; last !== words; await page.waitForTimeout(100))
      last = (await mine.order('created_at', { ascending: false }).limit(1)).data?.[0]?.body
  }

  await botSays('Hello Ada')
  await open('/messages')
  await press('Tea time, a bot, new message')
  await see(`@${username} · made by Ben`)
  await see('Asks about tea.')
  await see('Hello Ada')

  // The answer to the first is lost, not the message: it shows, and leaves the field.
  await ada.loseAnswer(/bot_send/)
  await write('Write to the bot', 'Tea at five?')
  await press('Send')
  await see('Not sent. Your words are still here; try again.')
  await page.getByText('Not sent. Your words are still here; try again.').waitFor({ state: 'hidden' })
  assert.equal(await page.getByPlaceholder('Write to the bot').inputValue(), '')

  await write('Write to the bot', '/he')
  await press('/help: What I can do')
  await hears('/help')
  await botSays('Green or black?', {
    buttons: [[{ text: 'Remind me', data: 'later' }]],
    keyboard: { rows: [['Green', 'Black']], one_time: true, placeholder: 'Which one?' },
  })
  await press(/^Green$/)
  await page.getByRole('button', { name: 'Black' }).waitFor({ state: 'hidden' })
  await hears('Green')

  await press('Remind me')
  await page.waitForTimeout(300)
  await operateFor(
    person,
    `update bot_presses p set answered_at = now(), text = 'At five then' from bot_messages m
     where m.id = p.message_id and m.chat_id = $1`,
    [chat],
  )
  await see('At five then')
  const { count } = await person.client.from('bot_messages').select('', { count: 'exact' }).eq('from_bot', false)
  assert.equal(count, 3)

  await page.getByText('Green', { exact: true }).last().click({ delay: 500 })
  await press('Change it')
  await write('Change your message', 'Black, please')
  await press('Save the change')
  await see('Black, please')
  await see(/^edited /)

  await press('Bot options')
  await press('Block this bot')
  await see("You blocked this bot. It can't write to you.")
  await press('Unblock')
  await write('Write to the bot', 'Back again')
  await press('Send')
  await see('Back again')
  await open('/messages')
  await see('You: Back again')
  await page.getByRole('button', { name: 'Tea time, a bot', exact: true }).waitFor()
})
