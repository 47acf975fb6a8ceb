import { settled } from '../scripts/tools/phone.ts'
import { tap } from './finger.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage, visitorJourney } from './stage.ts'

const WELCOME = 'What should people call you?'

/** Signs up by mail, as everybody new does. */
async function arrive({ open, press, write, mail, see }: Stage, address: string) {
  await open('/')
  await write('Email', address)
  await press('Email me a sign-in code')
  await write('Verification code', (await mail(address)).code)
  await press('Verify and sign in')
  await see(WELCOME)
}

visitorJourney('Somebody new is welcomed, past a taken username and a lost connection', async (stage) => {
  const { see, press, write, page, another, offline, online } = stage
  const { person: other } = await another('Layla')
  // The names are free, also when this is played again.
  const mark = crypto.randomUUID().slice(0, 6)
  await other.client
    .from('users')
    .update({ username: `nightowl${mark}` })
    .eq('id', other.id)

  await arrive(stage, `${mark}@example.com`)
  await write('Pen name', 'Night Owl')
  await press('The moon mark')
  // The end of a double tap doesn't answer the next question, whose button lies at the same spot.
  await tap(page.getByRole('button', { name: 'Continue' }), 2)
  // What is filled in by itself is free; what somebody writes may not be.
  await see('✓ available')
  await write('Username', `nightowl${mark}`)
  await see('taken')
  await write('Username', `Night-Owl_${mark}`)
  await see('✓ available')
  await press('Continue')
  await press('Journaling')
  // The phone may end the app meanwhile: the welcome goes on where it was.
  await settled(page)
  await page.reload()
  await press('Home exercise')
  await press('Continue')
  await press('Continue')
  await press('20 minute home workout')

  await offline()
  await press('Add this habit')
  await see("That didn't save.")
  await online()
  // Somebody else was quicker.
  await other.client
    .from('users')
    .update({ username: `nightowl_${mark}` })
    .eq('id', other.id)
  await press('Add this habit')
  await see('That handle was just taken.')
  await press('Back')
  await see('Pick a username')
  await write('Username', `night_owl${mark}`)
  await see('✓ available')
  for (const _ of ['journeys', 'privacy', 'habits']) await press('Continue')
  const load = await holdRequests(stage, /rest\/v1\/users\?select/)
  await press('Add this habit')
  await see('Your notebook is ready, Night Owl')
  await press('Write my first page')
  await page.waitForURL(/\/diary/)
  await see('What brought you here today?')
  // Today greets them by their name, however slow the line.
  await press('Close')
  await see(/^Night$/)
  load()

  const columns = 'display_name, avatar_mark, is_private'
  const { data } = await other.client.from('users').select(columns).eq('username', `night_owl${mark}`).single()
  const expected = { display_name: 'Night Owl', avatar_mark: 'moon', is_private: true }
  if (JSON.stringify(data) !== JSON.stringify(expected)) throw new Error(`Others see ${JSON.stringify(data)}`)
  await stage.open('/habits')
  await see('20 minute home workout')
})

journey(
  'Whoever has a name already finds it in the welcome, and a photo takes the place of the letter',
  async (stage) => {
    const { open, see, press, page, person } = stage
    const username = `noor_${crypto.randomUUID().slice(0, 6)}`
    await person.client.from('users').update({ username }).eq('id', person.id)
    await open('/onboarding')
    await page.getByLabel('Pen name').and(page.locator('input')).waitFor()
    await page.waitForFunction(() => [...document.querySelectorAll('input')].some((field) => field.value === 'Noor'))
    const pick = async () => {
      const picking = page.waitForEvent('filechooser')
      await press('Add a photo, optional')
      await (await picking).setFiles('assets/pictures/icon.png')
    }
    await pick()
    await page.locator('img[src*="/avatars/"]').first().waitFor()

    /** Picks one whose upload fails when it is told to. */
    const pickFailing = async () => {
      let fail = () => {}
      const failing = new Promise<void>((done) => {
        fail = done
      })
      await page.route(/object\/avatars/, (route) => failing.then(() => route.abort()), { times: 1 })
      const sent = page.waitForRequest(/object\/avatars/)
      await pick()
      await sent
      return fail
    }
    const dropped = await pickFailing()
    await press('The moon mark')
    dropped()
    await settled(page)
    if (await page.getByText("That photo didn't upload.").count()) throw new Error('Nobody wanted that photo any more')

    const wanted = await pickFailing()
    await press('Continue')
    await see('✓ available')
    // Who is here for something already needn't say so again.
    for (const _ of ['username', 'journeys', 'privacy']) await press('Continue')
    await press('Finish')
    await see(/^Your notebook is ready/)
    wanted()
    await see("That photo didn't upload.")
  },
)
