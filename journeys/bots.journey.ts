import { equal } from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('A bot whose token got lost on the way gets another, is looked over, and others find it', async (ada) => {
  const { person, another, open, see, press, write, loseAnswer, page } = ada
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const username = `soup_${person.id.slice(0, 8)}_bot`

  // The new one is the last that she may have.
  const make = (letter: string) => person.client.rpc('create_bot', { _username: letter + username, _name: 'Old' })
  const old = await Promise.all(['a', 'b', 'c', 'd'].map(make))

  await open('/messages')
  await press('Bots and Bot Maker')
  await press('Make a bot')
  await write('its_name_bot', `Soup_${person.id.slice(0, 8)}_Bot`)
  await write('Display name', 'Soup of the day')
  await loseAnswer(/create_bot/)
  await press('Make it')
  await see("Couldn't make the bot. Try again.")
  const made = await holdAnswer(ada, /create_bot/)
  await press('Make it')
  // What was typed now would be another name than the bot has.
  await page.getByRole('textbox', { name: 'Display name' }).and(page.locator('[readonly]')).waitFor()
  await made()
  await see('Your token, shown once')
  const token = page.getByText(/^wb_/)
  await see(`@${username} · token ${(await token.textContent())?.slice(0, 9)}…`)
  await page.getByText('Make a bot').waitFor({ state: 'detached' })
  for (const { data } of old) await person.client.rpc('bot_delete', { _bot: data[0].bot_id })
  const bots = await person.client.from('bots').select('name')
  if (bots.data?.length !== 1) throw new Error('A lost answer has made a second bot')

  const renew = async () => {
    await page.getByRole('button', { name: 'New token' }).last().click()
    await page.getByRole('dialog').getByRole('button', { name: 'New token' }).click()
  }
  // The one on the screen ends, and so does the one that nobody got.
  const first = await token.textContent()
  await loseAnswer(/bot_new_token/)
  await renew()
  await page.getByText(first ?? '').waitFor({ state: 'detached' })
  await see(`@${username} · token ${(await token.textContent())?.slice(0, 9)}…`)
  await press("I've saved it")

  await press('Ask to be listed')
  await press('Tools')
  await write('What it does, in a sentence', 'Suggests a soup for what is left in the fridge.')
  await press('Send request')
  await see('Waiting for Wendlow to look at it, under Tools.')
  await operate('update bots set listed_at = now() where username = $1', [username], url)

  const ben = await another('Ben')
  await ben.open('/bots')
  await ben.press(/^Open a chat with Soup of the day/)
  await ben.page.waitForURL(/\/bot\/[0-9a-f-]{36}/)

  await open('/bots')
  await see('Listed in Find a bot under Tools.')
  await press('Pause')
  await see("It shows there only while it's working.")
  await press('Delete')
  await see(`Delete @${username}?`)
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await page.getByText(`@${username} · token`).waitFor({ state: 'detached' })
})

journey(
  'Two bots get new tokens one right after the other, and a card is busy until it shows a change',
  async (stage) => {
    const { person, page, open, see, press } = stage
    const names = ['a', 'b'].map((letter) => `${letter}_${person.id.slice(0, 8)}_bot`)
    for (const name of names) await person.client.rpc('create_bot', { _username: name, _name: name })
    await open('/bots')
    for (const place of [0, 1]) {
      await page.getByRole('button', { name: 'New token' }).nth(place).click()
      await page.getByRole('dialog').getByRole('button', { name: 'New token' }).click()
      await page.getByText(/^wb_/).nth(place).waitFor()
    }
    for (const name of names) await see(`For @${name}.`)
    await press("I've saved it")
    await page.getByText(/^wb_/).nth(1).waitFor({ state: 'detached' })
    await press("I've saved it")
    await page.getByText(/^wb_/).waitFor({ state: 'detached' })

    const release = await holdRequests(stage, /rest\/v1\/bots\?/)
    await page.getByRole('button', { name: 'Pause' }).first().click()
    await until(
      async () => (await person.client.from('bots').select('id').eq('status', 'paused')).data,
      (paused) => paused?.length === 1,
    )
    equal(await page.getByRole('button', { name: 'Pause' }).first().isEnabled(), false)
    release()
    await see('Paused')
    await page.getByRole('button', { name: 'Resume' }).click()
    await page.getByText('Paused').waitFor({ state: 'detached' })
  },
)
