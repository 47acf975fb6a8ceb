import assert from 'node:assert/strict'
import { operate, runDue } from '../backend/testing.ts'
import { hold } from './finger.ts'
import { holdRequests } from './hold-answer.ts'
import { laid, until } from './notices.ts'
import { journey } from './stage.ts'

journey('Somebody is reminded from a chat, and has a message sent there later', async (ada) => {
  const { person, page, open, see, press, write } = ada
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  const ben = await ada.another('Ben')
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: circle?.join_code })
  await person.client.from('circle_habits').insert({ circle_id: circle?.id, name: 'Walk' })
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
  await see(/^Reminder set for/)
  await press(/^Allow$/)
  assert.deepEqual(await until(reminders, ({ length }) => length > 0), ['water the plants'])

  await write(field, '/remind circle tomorrow 9am bring tea')
  await press('Send')
  await see(/^Circle reminder set for Tomorrow/)

  // Under words that came back such a line waits for a press of its own: nobody else reads it.
  const clinic = '/remind me 2h call the clinic'
  await ada.offline()
  await write(field, 'Tea at five?')
  await press('Send')
  await see(/^Not sent/)
  await ada.online()
  // They are corrected, too.
  await write(field, `Tea at six?\n${clinic}`)
  await press('Send')
  await until(
    () => page.getByLabel(field).inputValue(),
    (left) => left === clinic,
  )
  await press('Send')
  await until(reminders, (all) => all.includes('call the clinic'))
  const { data: sent } = await person.client.from('circle_messages').select('content')
  assert.deepEqual(
    sent?.map(({ content }) => content),
    ['Tea at six?'],
  )

  await write(field, 'Who is at the bridge at eight?')
  await hold(page.getByLabel('Send', { exact: true }), 'Send later')
  await operate('update accounts set terms_accepted_at = null where id = $1', [person.id], url)
  await press('Tomorrow 8 am')
  await see('Community guidelines')
  // It arrives, and no answer comes. Taken for not set, it would be said at once, and again tomorrow.
  await page.route(/schedule_item/, (route) => route.abort())
  await ada.loseAnswer(/schedule_item/)
  await press('I agree')
  await see(/^Couldn't set that/)
  await page.keyboard.press('Escape')
  await page.unroute(/schedule_item/)
  await see(/^Scheduled for Tomorrow .* after all: Who is at the bridge at eight\?/)
  assert.equal(await page.getByLabel(field).inputValue(), '')

  await press('Photo, file, poll and more')
  await press('Remind')
  await see('Who is at the bridge at eight?')
  const cancel = await holdRequests(ada, /cancel_scheduled/)
  await press('Cancel water the plants')
  await page.keyboard.press('Escape')
  await page.getByText('Waiting', { exact: true }).waitFor({ state: 'hidden' })
  await press('Photo, file, poll and more')
  await press('Remind')
  await see('water the plants')
  assert.equal(await page.getByRole('button', { name: 'Cancel water the plants' }).count(), 0)
  cancel()
  await press('Undo')
  await press('Cancel water the plants')
  await page.getByText('water the plants').waitFor({ state: 'hidden' })

  // Of the circle's habit the phone reminds by itself.
  await press('Remind me every day to do my habit')
  await press('Change the time')
  await press('7 am')
  await see('Remind me every day at 7 am to walk')
  await until(
    () => laid(page),
    (notices) => notices.some(({ content }) => content.body === 'Your habit today: walk.'),
  )
  await page.keyboard.press('Escape')

  await person.client.rpc('schedule_item', {
    _kind: 'remind_me',
    _circle: null,
    _channel: null,
    _body: 'Bring the big flask',
    _fire_at: new Date(Date.now() + 60_000).toISOString(),
  })
  await ben.open(chat)
  await operate('update scheduled_items set fire_at = now() where user_id = $1', [person.id], url)
  await runDue(url)
  await ben.see('Who is at the bridge at eight?')
  const said = await person.client.from('circle_messages').select('content')
  assert.equal(said.data?.length, 3)
  await ben.see(/^Reminder from .*: bring tea$/)
  await ben.press('Report this reminder')
  await ben.see('What is wrong?')
  assert.ok(!(await reminders()).includes('water the plants'))
  await open('/notifications')
  await see('Bring the big flask')
})

journey(
  'What was set without an answer is found, but not in place of the next words that say the same',
  async (ada) => {
    const { person, page, open, see, press, write } = ada
    const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
    const { data: circle } = await person.client
      .rpc('create_circle_v2', { circle_name: 'Crew' })
      .single<{ id: string }>()
    const chat = `/chat/${circle?.id}?kind=circle&title=Crew`
    const field = 'Message #general…'
    const waiting = async () =>
      (await person.client.from('scheduled_items').select('kind, status').order('created_at')).data
    const setUnanswered = async () => {
      await page.route(/schedule_item/, (route) => route.abort())
      await ada.loseAnswer(/schedule_item\b/)
      await press('Tomorrow 8 am')
      await see(/^Couldn't set that/)
    }
    const remind = async () => {
      await press('Photo, file, poll and more')
      await press('Remind')
    }
    const comeDue = async () => {
      const now = `update scheduled_items set fire_at = now() where user_id = $1 and kind = 'message'`
      await operate(now, [person.id], url)
      await runDue(url)
    }
    await open(chat)
    await write(field, 'Call')
    await page.route(/schedule_item/, (route) => route.abort())
    await remind()
    await press('Tomorrow 8 am')
    await see(/^Couldn't set that/)
    await page.keyboard.press('Escape')
    // What is in the field by now counts, not what couldn't be set.
    await write(field, 'Call mum')
    await remind()
    await setUnanswered()
    await page.keyboard.press('Escape')
    await see(/^Scheduled for Tomorrow .* after all: Call mum/)
    assert.equal(await page.getByLabel(field).inputValue(), '')

    await page.unroute(/schedule_item/)
    await write(field, 'Good morning')
    await hold(page.getByLabel('Send', { exact: true }), 'Send later')
    await see('Call mum')
    await setUnanswered()
    // Whoever leaves now doesn't hear that it waits, and by the next visit it was read.
    await open('/circles')
    await page.unroute(/schedule_item/)
    await comeDue()
    await open(chat)
    await see('Good morning')
    await write(field, 'Good morning')
    const looked = page.waitForResponse(/scheduled_items\?select=status/)
    await hold(page.getByLabel('Send', { exact: true }), 'Send later')
    await looked
    await press('Tomorrow 8 am')
    await see(/^Scheduled for Tomorrow/)
    assert.deepEqual(await waiting(), [
      { kind: 'remind_me', status: 'pending' },
      { kind: 'message', status: 'sent' },
      { kind: 'message', status: 'pending' },
    ])

    await write(field, 'Good night')
    await hold(page.getByLabel('Send', { exact: true }), 'Send later')
    await setUnanswered()
    await open('/circles')
    await page.unroute(/schedule_item/)
    await open(chat)
    await write(field, '')
    // While it looks what became of it, nobody is kept there.
    const look = await holdRequests(ada, /scheduled_items\?select=status/)
    const looks = page.waitForRequest(/scheduled_items\?select=status/)
    await remind()
    await looks
    await page.keyboard.press('Escape')
    await page.getByPlaceholder('Remind me to…').waitFor({ state: 'hidden' })
    look()

    await write(field, 'Lunch?')
    await hold(page.getByLabel('Send', { exact: true }), 'Send later')
    await setUnanswered()
    await comeDue()
    await page.keyboard.press('Escape')
    await see('No longer waiting: Lunch?')
  },
)
