import assert from 'node:assert/strict'
import { writeLately } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const pathOf = ({ page }: Stage) => new URL(page.url()).pathname

journey('An answer that comes late leads nobody away from where they are by now', async (stage) => {
  const { page, open, see, press, write, another } = stage
  const bo = await another('Bo')
  await bo.open('/circles')
  await bo.press('Create a circle')
  await bo.write('Name', 'Early swimmers')
  await bo.press('Create and invite')
  await bo.see('Early swimmers')
  const { data: circle } = await bo.person.client.from('circles').select('join_code').single()

  await open('/circles')
  await press('Join code')
  await write('Circle code', circle?.join_code ?? '')
  const joined = await holdAnswer(stage, /rpc\/join_circle/)
  await press('Join circle')
  // Another code would be taken for this one, and go with it.
  assert.equal(await page.getByRole('textbox', { name: 'Circle code' }).isEditable(), false)
  await press('Journal')
  await joined()
  assert.equal(pathOf(stage), '/journal')
  await page.getByRole('tab', { name: 'Circles' }).click()
  await see('Early swimmers')
  assert.equal(pathOf(stage), '/circles')
  // Nor from the form that they have opened on the same page.
  await press('Join code')
  await write('Circle code', circle?.join_code ?? '')
  const joinedAgain = await holdAnswer(stage, /rpc\/join_circle/)
  await press('Join circle')
  await press(/^Create$/)
  await write('Name', 'Late swimmers')
  await joinedAgain()
  assert.equal(pathOf(stage), '/circles')
  assert.equal(await page.getByRole('textbox', { name: 'Name' }).inputValue(), 'Late swimmers')

  await open('/plans')
  await press('New plan')
  await press(/^Mindful month/)
  const made = await holdAnswer(stage, /rpc\/create_plan/)
  await press('Create plan')
  await back(stage)
  await made()
  assert.equal(pathOf(stage), '/plans')
  await see('Mindful month')
})

journey('A chat that is begun late opens over no sheet that shows somebody else by then', async (stage) => {
  const { page, person, open, press, another } = stage
  const { data: circle } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const [bo, cleo, dee] = await Promise.all([another('Bo'), another('Cleo'), another('Dee')])
  for (const { client } of [bo.person, cleo.person, dee.person])
    await client.rpc('join_circle', { code: circle?.join_code })
  await writeLately(person, bo.person, cleo.person)
  const sheet = page.getByRole('dialog')
  await open(`/circle/${circle?.id}`)
  await press('Manage members')
  await sheet.getByRole('button', { name: /^Bo/ }).click()
  const begun = await holdAnswer(stage, /rpc\/start_dm/)
  await sheet.getByRole('button', { name: 'Message Bo' }).click()
  await page.keyboard.press('Escape')
  await sheet.waitFor({ state: 'detached' })
  await press('Manage members')
  await sheet.getByRole('button', { name: /^Cleo/ }).click()
  await begun()
  assert.equal(pathOf(stage), `/circle/${circle?.id}`)
  // Nor does it hide from whoever has closed the sheet why there is none yet.
  await sheet.getByRole('button', { name: /^Dee/ }).click()
  const refused = await holdAnswer(stage, /rpc\/start_dm/)
  await sheet.getByRole('button', { name: 'Message Dee' }).click()
  await page.keyboard.press('Escape')
  await sheet.waitFor({ state: 'detached' })
  await refused()
  await stage.see(/^A 1-on-1 with them opens once/)
  await press('Manage members')
  await sheet.getByRole('button', { name: /^Cleo/ }).click()
  await sheet.getByRole('button', { name: 'Message Cleo' }).click()
  await page.waitForURL(/\/chat\//)
})

journey('A piece that is deleted late leads nobody out of the next one', async (stage) => {
  const { page, person, open, see, press } = stage
  const row = (title: string) => ({ kind: 'poem', title, body: `${title} fell.`, local_date: '2026-03-01' })
  await person.client.from('writing_pieces').insert([row('Snow'), row('Rain')])
  await open('/writing')
  await press(/^Snow/)
  await see('Snow fell.')
  const deleted = await holdAnswer(stage, /writing_pieces\?.*updated_at=eq/)
  await press('Delete')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await press('Back')
  await press(/^Rain/)
  await see('Rain fell.')
  await deleted()
  assert.equal(pathOf(stage), '/write')
  // Opened again meanwhile, it is left: nothing that is typed there would stay.
  const deleteIt = await holdRequests(stage, /writing_pieces\?.*updated_at=eq/)
  await press('Delete')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await press('Back')
  await press(/^Rain/)
  await see('Rain fell.')
  deleteIt()
  await page.waitForURL((url) => url.pathname === '/writing')
})

journey("A check-in's words that are saved late leave those of the next one open", async (stage) => {
  const { page, open, press, write } = stage
  const note = 'A note, if you like'
  await open('/')
  await press('I feel Calm')
  await settled(page)
  await press('Add more')
  await write(note, 'By the river')
  const saved = await holdAnswer(stage, /mood_checkins\?.*updated_at=eq/)
  await press(/^Save$/)
  await page.keyboard.press('Escape')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press('Check in again')
  await press('I feel Happy')
  await press('Add more')
  await write(note, 'Ana came by')
  await saved()
  assert.equal(await page.getByLabel(note).inputValue(), 'Ana came by')
  await press('Not now')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  // They are found again beside a newer mood.
  await press('Check in again')
  await press('I feel Tired')
  await press("Your words on Happy aren't saved yet")
  await until(
    () => page.getByLabel(note).inputValue(),
    (words) => words === 'Ana came by',
  )
  await press(/^Save$/)
  await page.getByText("Your words on Happy aren't saved yet").waitFor({ state: 'detached' })
  await press('Add more')
  // Taken out again, there is nothing to come back to.
  await write(note, 'Late')
  await press('Not now')
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await press('Check in again')
  await press('I feel Loved')
  await press("Your words on Tired aren't saved yet")
  await write(note, '')
  await press('Not now')
  await page.getByText("Your words on Tired aren't saved yet").waitFor({ state: 'detached' })
})

journey(
  'A time away that was left while it saved is found again at work, and one that failed says so',
  async (stage) => {
    const { page, person, open, see, press, write } = stage
    const made = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
    const sheet = page.getByRole('dialog')
    const note = sheet.getByLabel('A note for the circle, optional')
    const [cancel, change] = ['Cancel', 'Change it'].map((name) => sheet.getByRole('button', { name }))
    const leave = async () => {
      await page.keyboard.press('Escape')
      await sheet.waitFor({ state: 'detached' })
    }
    await open(`/circle/${made.data?.id}`)
    await press("I'm away")
    await press('A week')
    await write('A note for the circle, optional', 'Surgery on Monday')
    const saved = await holdAnswer(stage, /rpc\/set_circle_away/)
    await sheet.getByRole('button', { name: "I'm away" }).click()
    await leave()
    await press("I'm away")
    assert.deepEqual([await note.inputValue(), await note.isEditable()], ['Surgery on Monday', false])
    assert.equal(await cancel?.isDisabled(), true)
    await saved()
    await sheet.waitFor({ state: 'detached' })

    // What was emptied and not saved is there again: the others still read it.
    await press(/^You're away until/)
    await note.fill('')
    await cancel?.click()
    await sheet.waitFor({ state: 'detached' })
    await press(/^You're away until/)
    await page.waitForFunction(() => document.querySelector<HTMLInputElement>('[role=dialog] [maxlength]')?.value)

    await note.fill('Home on Friday')
    await press('Today only')
    const goOn = await holdRequests(stage, /rpc\/set_circle_away/)
    await change?.click()
    await leave()
    await stage.offline()
    goOn()
    await see("That didn't save. Check your connection and try again.")
    await press(/^You're away until/)
    await sheet.getByRole('alert').getByText("That didn't save.").waitFor()
    assert.equal(await note.inputValue(), 'Home on Friday')
  },
)

journey("A friend's reminder that is saved late doesn't show as another friend's", async (stage) => {
  const { page, person, open, see, press } = stage
  const row = (name: string, birthday_remind: string) => ({ name, birthday_month: 6, birthday_day: 1, birthday_remind })
  await person.client.from('friend_pages').insert([row('Omar', 'day_of'), row('Sara', 'week_before')])
  await open('/friends')
  await press(/^Omar/)
  await see('Birthday reminder')
  const saved = await holdAnswer(stage, /friend_pages\?.*id=eq/)
  await press(/^Off$/)
  await press('Back')
  await press(/^Sara/)
  await see('Birthday reminder')
  // Read anew, the page would right itself.
  await page.route(/friend_pages\?select/, (route) => route.abort())
  await saved()
  assert(await page.getByRole('button', { name: 'A week before', pressed: true }).isVisible())
})
