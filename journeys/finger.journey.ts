import assert from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { hold, swipe, tap } from './finger.ts'
import { journey } from './stage.ts'

/** As long as what a browser makes up of a finger's leaving may still come. */
const AFTERWARDS_MS = 450

journey('A finger that leaves after a long press answers nothing that has opened below it', async (stage) => {
  const { page, person, open, see, press } = stage
  const { data: checkin } = await person.client
    .from('mood_checkins')
    .insert({ local_date: new Date().toLocaleDateString('sv'), mood: 'calm', note: 'A walk by the river' })
    .select('local_date')
    .single()
  await person.client.from('habits').insert({ name: 'Read' })

  await open(`/day?date=${checkin?.local_date}`)
  await settled(page)
  await hold(page.getByText('A walk by the river'), 'Delete this check in?')
  await page.waitForTimeout(AFTERWARDS_MS)
  await see('Delete this check in?')
  await press('Keep it')

  await open('/habits')
  await hold(page.getByRole('checkbox', { name: 'Read: mark done' }), 'Skip Read today')
  await page.waitForTimeout(AFTERWARDS_MS)
  await see('Skip Read today')
  assert.equal((await person.client.from('habit_logs').select('status')).data?.length, 0)

  // The phone's own question opens at the first tap of two: the second one is no answer to it.
  await person.client.from('todos').insert({ title: 'Old gym card' })
  await open('/todo')
  await page.getByRole('button', { name: 'Old gym card' }).click()
  await atRest(page)
  await tap(page.getByRole('button', { name: 'Delete' }), 2)
  await page.waitForTimeout(AFTERWARDS_MS)
  await see('Delete this?')
  await press('Keep it')

  // A page is pulled to load it anew, not the sheet that lies over it.
  await open('/')
  await press('Check in again')
  await press('I feel Tired')
  await press('Add more')
  await atRest(page)
  const asked: string[] = []
  page.on('request', (request) => asked.push(request.url()))
  await swipe(page.getByLabel('A note, if you like'), { y: 250 })
  await page.waitForTimeout(AFTERWARDS_MS)
  assert.deepEqual(asked, [])

  await open('/')
  await press('Open menu')
  const money = page.getByRole('button', { name: /^Money, / })
  await hold(money, 'Pinned to the top')
  await page.waitForTimeout(AFTERWARDS_MS)
  assert.equal(new URL(page.url()).pathname, '/')
  // The next press counts.
  await tap(money)
  await page.waitForURL(/money/)
})

journey('In a chat a finger likes, answers, picks and sends without a press that nobody made', async (stage) => {
  const { page, person, open, see, press, write, offline } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const content = 'Tea at five?'
  await person.client.from('circle_messages').insert({ circle_id: circle?.id, user_id: person.id, content })
  await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
  await settled(page)

  // The ❤️ comes to lie where the message ended.
  await tap(page.getByText(/^\d+:\d\d( [ap]m)?$/).last(), 2)
  const heart = page.getByRole('button', { name: /❤️/ })
  await heart.waitFor()
  await page.waitForTimeout(AFTERWARDS_MS)
  assert.equal(await heart.count(), 1)

  await swipe(page.getByText(content).last(), { x: 90 })
  await see('Replying to yourself')
  await press("Don't reply")

  const field = page.getByPlaceholder(/^Message #/)
  // The phone's keyboard stays up for the next message.
  await field.fill('At six')
  await tap(page.getByRole('button', { name: 'Send' }))
  await page.getByRole('button', { name: 'Record a voice message' }).waitFor()
  await see('At six')
  await page.waitForTimeout(AFTERWARDS_MS)
  assert.ok(await field.evaluate((element) => element === document.activeElement))

  await press('Record a voice message')
  await see('0:01')
  await offline()
  await press('Send the recording')
  await see('Upload failed')
  await tap(page.getByLabel('Not sent'))
  await see('Try again')
  await page.waitForTimeout(AFTERWARDS_MS)
  await see('Try again')
  await page.keyboard.press('Escape')

  // Its tones open above it.
  await press('Emoji, GIFs and stickers')
  await write('Search emoji', 'ok hand')
  await hold(page.getByRole('button', { name: 'OK hand' }), /^OK hand$/i)
  await page.waitForTimeout(AFTERWARDS_MS)
  assert.equal(await field.inputValue(), '')
})
