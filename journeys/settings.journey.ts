import assert from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf, untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('Somebody changes their name and who sees them, and it holds', async (stage) => {
  const { open, see, press, write, page, person } = stage
  await open('/settings')
  await see('Noor')
  await write('Display name', 'Noor K')
  await press('Save')
  await see('Saved')
  await press('Private account')
  await press('Meals')
  await press('Night')
  await atRest(page)
  await page.reload()
  await see('Noor K')
  for (const [name, on] of [
    ['Private account', false],
    ['Meals', false],
    ['Habits', true],
  ] as const) {
    await page.getByRole('switch', { name, checked: on }).waitFor()
  }
  // Chosen otherwise on another phone, it shows as soon as this one is looked at again.
  await person.client.from('users').update({ is_private: true }).eq('id', person.id)
  await person.client.from('day_settings').update({ support_card: false }).eq('user_id', person.id)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await page.getByRole('switch', { name: 'Private account', checked: true }).waitFor()
  await page.getByRole('switch', { name: 'Support card on hard days', checked: false }).waitFor()
  // A contrast theme leaves no fill to tell it by.
  await page.emulateMedia({ forcedColors: 'active' })
  const picture = (name: string) => page.getByRole('switch', { name }).locator(':scope > :last-child').screenshot()
  assert.notDeepEqual(await picture('Meals'), await picture('Habits'))
  // Its ground may be dark under a light look, whose ink nobody would see there.
  await page.emulateMedia({ forcedColors: 'active', colorScheme: 'dark' })
  await page.waitForFunction(() => document.documentElement.style.colorScheme === 'dark')
})

journey('Without a connection a change is taken back, and said so', async ({ open, see, press, page, offline }) => {
  await open('/settings')
  await see('Appearance')
  await offline()
  await press('Private account')
  await see("That didn't save. Check your connection and try again.")
  await page.getByRole('switch', { name: 'Private account', checked: true }).waitFor()
  // Whoever has gone on by then has to hear that their account isn't as they left it.
  await press('Private account')
  await press('Back')
  await see(/^Your privacy choice didn't save/)
})

journey('The last press on a privacy switch counts, though the app is closed before it went', async (stage) => {
  const { open, press, page, person, offline, online } = stage
  await open('/settings')
  const account = (checked: boolean) => page.getByRole('switch', { name: 'Private account', checked }).waitFor()
  await account(true)
  const first = await holdAnswer(stage, /rest\/v1\/users/)
  await press('Private account')
  await account(false)
  await press('Private account')
  await account(true)
  const isPrivate = async () =>
    (await person.client.from('users').select('is_private').eq('id', person.id).single()).data?.is_private
  await until(isPrivate, (is) => is === false)
  await untilKept(page, '{"on":true,')
  await page.reload()
  await until(isPrivate, (is) => is === true)
  await account(true)
  void first().catch(() => {})

  // Where it can't go at the next start either, Settings say what is stored until it has gone.
  await press('Private account')
  await until(isPrivate, (is) => is === false)
  await atRest(page)
  const write = /rest\/v1\/users\?id=eq/
  await holdRequests(stage, write)
  await press('Private account')
  await untilKept(page, '{"on":true,')
  await offline()
  await page.reload()
  await account(false)
  await page.unroute(write)
  await online()
  await account(true)
  assert.equal(await isPrivate(), true)
})

journey('Settings show what they last showed without a connection', async (stage) => {
  const { open, see, write, press, page, offline, online } = stage
  await open('/settings')
  await see('No blocked users.')
  await press('Private account')
  await atRest(page)
  await offline()
  await page.reload()
  await see(/^You're offline. This is what your phone saved/)
  await see('No blocked users.')
  await page.getByRole('switch', { name: 'Private account', checked: false }).waitFor()
  // What is typed over the copy stays when the server answers again.
  await write('Display name', 'Noor K')
  await online()
  const load = await holdRequests(stage, /rest\/v1\/users\?select=[^&]*bio/)
  await press('Try again')
  // So does a switch that is pressed meanwhile.
  await press('Private account')
  load()
  await page.getByText("You're offline.").waitFor({ state: 'hidden' })
  await atRest(page)
  await page.getByRole('switch', { name: 'Private account', checked: true }).waitFor()
  await press('Save')
  await see('Saved')
  await offline()
  await page.reload()
  await see('Noor K')
  await see(/^You're offline/)
  // What was missing comes by itself once the line is back.
  await online()
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Delete account')
  await page.getByText("You're offline.").waitFor({ state: 'hidden' })
})

journey('While a page is tried again on a slow line, all else on it can be pressed', async (stage) => {
  const { open, see, press, page } = stage
  const profile = /rest\/v1\/users\?select=[^&]*bio/
  await page.route(profile, (route) => route.abort())
  await open('/settings')
  await see("Couldn't load your profile")
  await page.unroute(profile)
  const goOn = await holdRequests(stage, profile)
  await page.getByRole('button', { name: 'Try again' }).click()
  await press('Sign out')
  await see('Welcome to Wendlow')
  goOn()
})

journey('A switch whose answer got lost says what is, not what was', async (stage) => {
  const { open, see, press, page } = stage
  await open('/settings')
  await see('Appearance')
  // The change arrives; no answer does, until the line is back.
  await page.route('**/rest/v1/users*', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await press('Private account')
  await see("That didn't save. Check your connection and try again.")
  await page.unroute('**/rest/v1/users*')
  await page.getByRole('switch', { name: 'Private account', checked: false }).waitFor()
  await page.getByText("That didn't save.").waitFor({ state: 'hidden' })

  // The first press is refused, the next one is stored: nothing is left to say.
  const write = /rest\/v1\/users\?id=eq/
  await page.route(write, (route) => route.fulfill({ status: 400, json: {} }), { times: 1 })
  const send = await holdRequests(stage, write)
  await press('Private account')
  await page.getByRole('switch', { name: 'Private account', checked: true }).waitFor()
  await settled(page)
  await press('Private account')
  await page.getByRole('switch', { name: 'Private account', checked: false }).waitFor()
  send()
  await atRest(page)
  assert.equal(await page.getByText("That didn't save.").count(), 0)
})

journey('Signing out asks about unsaved writing, and forgets the rest', async (stage) => {
  const { open, see, press, page, person, offline } = stage
  await open('/')
  await see('Noor')
  await open('/diary')
  await page.locator('[contenteditable], textarea').first().click()
  await page.keyboard.type('Not saved yet')
  await untilKept(page, 'Not saved yet')

  await open('/settings')
  await press('Sign out')
  await see('You have writing on this phone that is not saved yet.')
  await press('Cancel')
  // The server can't be told, and they leave all the same.
  await offline()
  await press('Sign out')
  await press('Keep on this phone')
  await see('Welcome to Wendlow')
  // The sign-in screen may stand there a moment before all is cleared.
  const kept = await until(
    async () => (await storeOf(page)).map(([key]) => key).filter((key) => key.includes(person.id)),
    (keys) => !keys.some((key) => key.includes(':copy:')),
  )
  if (!kept.some((key) => key.includes('diary:draft'))) throw new Error(`The draft is gone: ${kept}`)
})

journey('What was begun in Settings shows there to whoever left and came back', async (stage) => {
  const { open, see, press, page, person } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await person.client.from('circle_diary_shares').insert({ user_id: person.id, circle_id: circle?.id ?? '' })
  const leaveAndReturn = async () => {
    await press('Back')
    await press('Settings')
    await see('Private pages in circles')
  }
  await open('/')
  await press('Settings')
  // A mark is chosen at once, also on a slow line.
  const saveMark = await holdRequests(stage, /rest\/v1\/users\?id=eq/)
  const mark = page.getByRole('radio').nth(2)
  await mark.click()
  await until(
    () => mark.getAttribute('aria-checked'),
    (on) => on === 'true',
  )
  saveMark()
  await atRest(page)

  const upload = await holdRequests(stage, /storage\/v1\/object/)
  const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Change photo')])
  await chooser.setFiles('assets/pictures/icon.png')
  await page.locator('[aria-label="Change photo"][aria-busy=true]').waitFor()
  await leaveAndReturn()
  upload()
  await page.getByLabel('Change photo').locator('img').waitFor()

  await see(/^Crew can read your private pages/)
  const stop = await holdRequests(stage, /rest\/v1\/circle_diary_shares/)
  await press('Stop sharing with every circle')
  await press(/^Stop sharing$/)
  await leaveAndReturn()
  stop()
  await see(/^No circle can read your private pages/)
})

journey('What somebody looks at in Settings stays where it is when the answers come', async (stage) => {
  const { open, see, page } = stage
  const top = async (name: string, role: 'switch' | 'button' = 'switch') =>
    Math.round((await page.getByRole(role, { name }).boundingBox())?.y ?? 0)
  /** How far apart stands what others come in between. */
  const apart = async () => [
    (await top('Quiet hours')) - (await top('Daily writing reminder')),
    (await top('Save a copy of my data', 'button')) - (await top('Get help now', 'button')),
  ]
  const rest = /rest\/v1\/(?!users)/
  /** The first visit can only hold about the room; from then on the phone knows. */
  for (const most of [60, 0]) {
    const arrive = await holdRequests(stage, rest)
    await open('/settings')
    await see('Quiet hours')
    const before = await top('Daily writing reminder')
    const room = await apart()
    if (most === 0) await page.getByRole('switch', { name: 'Meals' }).waitFor()
    arrive()
    await atRest(page)
    await page.getByRole('switch', { name: 'Photos' }).waitFor()
    const moved = Math.abs((await top('Daily writing reminder')) - before)
    assert.ok(moved <= most, `It moved by ${moved}, where it may by ${most}`)
    await page.getByRole('switch', { name: 'Your week card' }).waitFor()
    await see('Report a safety concern')
    assert.deepEqual(await apart(), room)
    await page.unroute(rest)
  }
})
