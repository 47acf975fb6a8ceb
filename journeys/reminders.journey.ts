import assert from 'node:assert/strict'
import { operate, runDue } from '../backend/testing.ts'
import { laid } from './notices.ts'
import { journey } from './stage.ts'

journey('Somebody is reminded from a chat, and has a message sent there later', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const ben = await ada.another('Ben')
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: circle?.join_code })
  const chat = `/chat/${circle?.id}?kind=circle&title=Crew`
  await open(chat)
  await see('general')
  const reminders = async () =>
    (await laid(page)).flatMap(({ content: { title, body } }) => (title === 'Reminder' ? [body] : []))
  const field = 'Message #general…'

  // Without a connection the line comes back, and nobody else reads it.
  await ada.offline()
  await write(field, '/remind me 2h water the plants')
  await press('Send')
  await see(/^Couldn't set that/)
  await ada.online()
  // The answer is lost, not the reminder.
  await ada.loseAnswer(/schedule_item/)
  await press('Send')
  await see(/^Couldn't set that/)
  await press('Send')
  await see(/^Reminder set for/)
  await press(/^Allow$/)
  await page.waitForTimeout(500)
  assert.deepEqual(await reminders(), ['water the plants'])

  await write(field, 'Who is at the bridge at eight?')
  await page.getByLabel('Send', { exact: true }).click({ delay: 600 })
  await see('Send later')
  await press('Tomorrow 8 am')
  await see(/^Scheduled for Tomorrow/)
  assert.equal(await page.getByLabel(field).inputValue(), '')

  await press('Photo, file, poll and more')
  await press('Remind')
  await see('Who is at the bridge at eight?')
  await press('Cancel water the plants')
  await page.getByText('water the plants').waitFor({ state: 'hidden' })
  await page.keyboard.press('Escape')

  await ben.open(chat)
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  await operate('update scheduled_items set fire_at = now() where user_id = $1', [person.id], url)
  await runDue(url)
  await ben.see('Who is at the bridge at eight?')
  assert.equal(await ben.page.getByText('water the plants').count(), 0)
  assert.deepEqual(await reminders(), [])
})
