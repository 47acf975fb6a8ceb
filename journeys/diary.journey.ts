import { equal } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { built } from './built.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf } from './phone-store.ts'
import { journey } from './stage.ts'

journey('A day is written, kept through a reload, saved and found again', async (stage) => {
  const { page, open, see, press, write } = stage
  await open('/diary')
  await see('Another question')
  await write('Your page', 'The swifts are back.\nThey were loud.')
  await press('Calm')
  await press('The day in numbers')
  await press('More sleep')
  // No wait: what was typed last is safe as well.
  await page.reload()
  await see('The swifts are back.')
  await press('Save')
  await see("Today's page is kept")
  await open('/diary')
  await see('They were loud.')
  await press('Delete page')
  await press(/^Delete$/)
  await see(/^Good (morning|afternoon|evening)/)
  await open('/diary')
  await see('Another question')

  // One that is deleted while it is being saved wasn't kept.
  await write('Your page', 'Nobody may read this.')
  const saved = await holdAnswer(stage, /journal_entries\?select=id%2Cupdated_at/)
  await press('Save')
  await press('Delete page')
  await press(/^Delete$/)
  await saved()
  await see(/^Good (morning|afternoon|evening)/)
  equal(await page.getByText("Today's page is kept").count(), 0)
})

journey('Without a connection a page is written, and sent later', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  await open('/')
  await see('Write today to start a streak')
  await open('/diary')
  await see('Another question')
  await offline()
  await write('Your page', 'Written in a tunnel')
  await press('Save')
  if (!built.offlineWrites) {
    await see(/^Not saved. Your writing is safe on this phone/)
    await online()
    await press('Save')
    await see('Your best ever')
    return
  }
  await see(/^Saved on this phone. 1 change will sync/)
  // For whoever wrote it, it is written.
  await see('Continue writing')
  await see('Your best ever')
  equal(await page.getByText(/^Not saved yet/).count(), 0)
  // It isn't the whole journal.
  await open('/journal')
  await see('Written in a tunnel')
  await see(/^Couldn't load your journal/)
  await online()
  // The phone is taken out again.
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByText(/saved on this phone/i).waitFor({ state: 'detached' })
  const own = await person.client.from('journal_entries').select('id').eq('user_id', person.id)
  equal(own.data?.length, 1)
  await open('/journal')
  await see('Written in a tunnel')
})

journey(
  'A page deleted offline is gone, though its day was written anew and that was deleted at sign-out',
  async (stage) => {
    if (!built.offlineWrites) return
    const { page, person, open, see, press, write, offline, online, another } = stage
    const { client, id: user_id } = person
    const date = new Date().toLocaleDateString('sv')
    await client.from('journal_entries').insert({ user_id, date, content: '<p>Where I hid the key</p>' })
    const bo = await another('Bo')
    const enter = async ({ email, password }: typeof person) => {
      await press('Sign in with a password')
      await page.getByRole('textbox', { name: 'Email' }).fill(email)
      await page.getByLabel('Password', { exact: true }).fill(password)
      await press(/^Sign in$/)
      await see(/^Good (morning|afternoon|evening)/)
    }
    const save = async (words: string) => {
      await open('/diary')
      await see('Delete page')
      await write('Your page', words)
      await press('Save')
      await see(/^Saved on this phone/)
    }
    await open('/diary')
    await see('Where I hid the key')
    await offline()
    await save('Under the third stone')
    await open('/diary')
    await press('Delete page')
    await press(/^Delete$/)
    await see(/^Good (morning|afternoon|evening)/)
    await save('A quiet day')
    await open('/settings')
    await press('Sign out')
    await press('Delete them')
    await see('Welcome to Wendlow')
    const kept = (await storeOf(page)).filter(([, value]) => /hid the key|third stone|quiet day/.test(value))
    equal(kept.length, 0)

    // Somebody else is here meanwhile.
    await online()
    await enter(bo.person)
    await open('/settings')
    await press('Sign out')
    await see('Welcome to Wendlow')
    const pages = async () => (await client.from('journal_entries').select('content').eq('user_id', user_id)).data
    equal((await pages())?.length, 1)
    await enter(person)
    await until(pages, (rows) => rows?.length === 0)
  },
)

journey('A page that was saved just before the line went is written on Today and in the journal', async (stage) => {
  const { page, open, see, press, write, offline } = stage
  await open('/journal')
  await see('Write today')
  await open('/')
  await see('Write today to start a streak')
  await open('/diary')
  await see('Delete page')
  await write('Your page', 'The swifts are back.')
  // Nobody reads the lists any more.
  await page.route(/journal_entries\?select/, (route) =>
    route.request().method() === 'GET' ? route.abort() : route.fallback(),
  )
  await press('Save')
  await see("Today's page is kept")
  await offline()
  await open('/')
  await see('Continue writing')
  await open('/journal')
  await see('The swifts are back.')
})

journey('Whoever saves a page and steps back never reads the old one, however slow the line is', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const date = new Date().toISOString().slice(0, 10)
  await person.client.from('journal_entries').insert({ date, content: '<p>The swifts are back.</p>' })
  await open('/day')
  await press('Continue writing')
  await see('Delete page')
  await write('Your page', 'The swifts have left.')
  // What the day asks for.
  const arrive = await holdRequests(stage, /journal_entries\?select=content%2Cmood&/)
  await press('Save')
  await page.waitForURL(/\/day$/)
  equal(await page.getByText('The swifts are back.').filter({ visible: true }).count(), 0)
  await see('The swifts have left.')
  arrive()
})

journey('A page that the phone cannot read is not left as if it were deleted', async (stage) => {
  const { person, open, see, press, offline, online } = stage
  const pages = async () =>
    (await person.client.from('journal_entries').select('date').eq('user_id', person.id)).data?.length
  await person.client.from('journal_entries').insert({ date: '2026-05-01', content: '<p>Rain.</p>' })
  await open('/')
  await see('How are you right now?')
  await offline()
  await open('/diary?date=2026-05-01')
  await see("We can't tell yet who can read this page")
  await press('Delete page')
  await see(/Delete it when you're back online\.$/)
  await online()
  // Pressed while the page is still on its way.
  const arrive = await holdRequests(stage, /rest\/v1\/journal_entries/)
  await open('/diary?date=2026-05-01')
  await see('Delete page')
  const pressed = press('Delete page')
  arrive()
  await pressed
  await press(/^Delete$/)
  await until(pages, (left) => left === 0)
})

journey('What was written last night and never saved is found in the morning', async ({ open, see, press, write }) => {
  await open(`/diary?date=${new Date(Date.now() - 86_400_000).toISOString().slice(0, 10)}`)
  await see('Another question')
  await write('Your page', 'Too tired to press anything')
  await press('Close')
  await see(/^Good (morning|afternoon|evening)/)
  await press(/^Your page for .* isn't saved yet/)
  await see('Too tired to press anything')
  await press('Save')
  await see(/^Good (morning|afternoon|evening)/)
  await open('/journal')
  await see('Too tired to press anything')
})

journey('A private page names the circles that read it', async ({ open, see, person: { client, id } }) => {
  const circle = await client.rpc('create_circle_v2', { circle_name: 'Book club' }).single<{ id: string }>()
  await open('/diary')
  await see('Private, just for you')
  const shared = await client.from('circle_diary_shares').insert({ circle_id: circle.data?.id ?? '', user_id: id })
  equal(shared.error, null)
  await open('/')
  await open('/diary')
  await see(/^Book club can read this\./)
})

journey('A page is shared in one tap, and taken back in another', async (stage) => {
  const { open, see, press, write, person } = stage
  const date = '2026-05-01'
  const isShared = async () =>
    (await person.client.from('journal_entries').select('is_published').eq('user_id', person.id)).data?.[0]
      ?.is_published
  await person.client.from('journal_entries').insert({ date, content: '<p>The swifts are back.</p>' })
  await open(`/diary?date=${date}`)
  await see('Private, just for you')
  await atRest(stage.page)
  // It is known by now that no stranger reads the pages of a private account.
  const account = await holdRequests(stage, /rest\/v1\/users\?select=is_private/)
  await press('Private, just for you')
  await see('Shared with your pen friends')
  account()
  await see('Shared.')
  equal(await isShared(), true)
  await press(/^Undo$/)
  await see('Private, just for you')
  equal(await isShared(), false)

  // Shared again, and made private on another phone while it is written on: that was no review.
  await press('Private, just for you')
  await see('Shared with your pen friends')
  await person.client.from('journal_entries').update({ is_published: false }).eq('date', date)
  await write('Your page', 'The swifts have left.')
  await press('Save')
  await see('Saved. This page is private now.')
  equal(await isShared(), false)

  // Whoever goes on as soon as they have taken it back hears that others can still read it.
  await person.client.from('journal_entries').update({ is_published: true }).eq('date', date)
  await open(`/diary?date=${date}`)
  await see('Shared with your pen friends')
  const takeBack = await holdRequests(stage, /rest\/v1\/journal_entries/)
  await press('Shared with your pen friends')
  await press('Close')
  await stage.offline()
  takeBack()
  await see('Your page may be shared. Open it to look again.')
})

journey(
  'What could not be taken off a page is told to whoever has left it, and a page that goes takes no new words',
  async (stage) => {
    const { page, person, open, see, press } = stage
    const date = new Date().toLocaleDateString('sv')
    const row = { date, content: '<p>The swifts are back.</p>', is_published: true }
    const { data } = await person.client.from('journal_entries').insert(row).select('id').single()
    await person.client.from('journal_media').insert({ entry_id: data?.id ?? '', url: `${person.id}/a.png` })
    let fail = () => {}
    await page.route(/rest\/v1\/journal_(entries|media)/, async (route) => {
      if (route.request().method() !== 'DELETE') return route.fallback()
      await new Promise<void>((done) => {
        fail = done
      })
      await route.fulfill({ status: 500, headers: { 'access-control-allow-origin': '*' }, json: { message: 'No' } })
    })
    await open('/')
    await press('Continue writing')
    await press('Remove photo')
    await press(/^Remove$/)
    await page.getByRole('button', { name: 'Remove photo' }).waitFor({ state: 'detached' })
    await press('Close')
    await see('Continue writing')
    fail()
    await see("Couldn't remove that photo. Try again.")

    await press('Continue writing')
    await press('Delete page')
    await press(/^Delete$/)
    await press('Close')
    await press('Continue writing')
    const field = page.getByLabel('Your page', { exact: true }).filter({ visible: true })
    equal(await field.isEditable(), false)
    await press('Close')
    await see('Continue writing')
    fail()
    await see(/^That didn't delete/)
    await press('Continue writing')
    await until(
      () => field.isEditable(),
      (isOpen) => isOpen,
    )
  },
)

journey('Once a version of a page is on its way, the other one can no longer be chosen', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const date = new Date().toLocaleDateString('sv')
  const pages = () => person.client.from('journal_entries')
  await pages().insert({ date, content: '<p>The swifts are back.</p>' })
  await open('/diary')
  await see('Delete page')
  await write('Your page', 'The swifts have left.')
  await pages().update({ content: '<p>The swifts are loud.</p>' }).eq('date', date)
  await press('Save')
  await press("Use this phone's version")
  const arrive = await holdAnswer(stage, /journal_entries\?.*updated_at=eq/)
  await press('Save')
  const other = page.getByRole('button', { name: 'Keep the other version' })
  await other.and(page.locator(':disabled, [aria-disabled=true]')).waitFor()
  await arrive()
  await see('Continue writing')
  equal((await pages().select('content').eq('date', date)).data?.[0]?.content, '<p>The swifts have left.</p>')
})
