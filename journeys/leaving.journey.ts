import { readFileSync } from 'node:fs'
import { operate } from '../backend/testing.ts'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { storeOf } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

const PHRASE = 'delete my account'
const GREETING = /Good (morning|afternoon|evening)|Still up|Winding down/

journey('Somebody leaves, and the phone keeps nothing of them', async (stage) => {
  const { open, see, press, write, page, person } = stage
  await open('/habits')
  await press('New habit')
  await press('Food and water')
  await press('💧 Drink water')
  await press('Add habit')
  await press('18:00')
  await press(/^Allow$/)
  await page.getByText('Remind me daily?').waitFor({ state: 'hidden' })
  for (const path of ['/journal', '/day', '/diary', '/']) {
    await open(path)
    await page.waitForLoadState('networkidle')
  }
  await until(
    () => storeOf(page),
    (entries) => entries.some(([key]) => key.includes('notice:')),
  )
  await open('/settings')
  await press('Delete account')
  await write(`Type "${PHRASE}" to confirm`, `${PHRASE}.`)
  const button = page.getByRole('button', { name: 'Delete forever' })
  if (await button.isEnabled()) throw new Error('A wrong phrase deletes the account')
  await write(`Type "${PHRASE}" to confirm`, ' Delete my account ')
  await button.click()
  await see('Welcome to Wendlow')

  // Neither under a name nor within a text, and nothing rings any more.
  const traces = [person.id, person.email, 'Drink water', 'notice:', 'habit-remind:']
  await atRest(page)
  const left = (await storeOf(page)).filter((entry) => traces.some((trace) => entry.join(' ').includes(trace)))
  if (left.length > 0) throw new Error(`The phone still holds ${left.map(([key]) => key).join(', ')}`)
})

journey("Whoever can't sign out on a full phone hears of it", async ({ open, see, press, page }) => {
  await open('/settings')
  await page.evaluate(() => {
    IDBObjectStore.prototype.delete = () => {
      throw new DOMException('The disk is full', 'QuotaExceededError')
    }
  })
  await press('Sign out')
  await see("You're still signed in.")
})

journey('Leaving asks for a fresh sign-in, and comes back to where it was', async (stage) => {
  const { open, see, press, write, mail, page, person } = stage
  await sql(stage, `update auth.sessions set created_at = now() - interval '2 days' where user_id = $1`)
  await open('/settings')
  await press('Delete account')
  await write(`Type "${PHRASE}" to confirm`, PHRASE)
  await press('Delete forever')
  await see('please sign in again first')
  await press(/^Sign in again$/)
  await see('Welcome to Wendlow')
  await write('Email', person.email)
  await press('Email me a sign-in code')
  await see('Check your email')
  await mail(person.email)
  const { code } = await mail(person.email)
  await write('Verification code', code)
  await press('Verify and sign in')
  await see('Delete your account')
  await press('Keep my account')
  await page.getByText('Delete your account').waitFor({ state: 'hidden' })
})

journey('A deletion whose answer got lost is told when the app opens again', async (stage) => {
  const { open, see, press, write, page } = stage
  await open('/settings')
  await press('Delete account')
  await write(`Type "${PHRASE}" to confirm`, PHRASE)
  await page.route('**/functions/v1/delete-account', async (route) => {
    await route.fetch()
    await route.abort()
  })
  await press('Delete forever')
  await see("We couldn't confirm whether that finished.")
  await page.reload()
  await see('Your account is deleted.')
  await see('Welcome to Wendlow')
})

journey("Whoever deleted their account on another phone isn't told to sign in to it", async (stage) => {
  const { open, see, press, page } = stage
  await open('/settings')
  await see('Appearance')
  // Whatever is still being read would notice it before the press.
  await atRest(page)
  const path = /rpc\/account_is_gone/
  const answer = await holdRequests(stage, path)
  const asked = page.waitForRequest(path)
  await sql(stage, 'delete from auth.users where id = $1')
  await press('Private account')
  await see('Welcome to Wendlow')
  await asked
  if (await page.getByText('You were signed out elsewhere').count()) throw new Error('They are told to sign in')
  answer()
  await see('Your account is deleted.')
})

journey('A copy of everything is gathered while its owner is elsewhere', async (stage) => {
  const { open, see, press, page, person } = stage
  await sql(
    stage,
    `insert into water_logs (user_id, local_date, ml) select $1, current_date - n % 900, 250 from generate_series(1, 3500) n`,
  )
  let goOn = () => {}
  const away = new Promise<void>((done) => {
    goOn = done
  })
  // The last table of all waits until they have left.
  await page.route('**/rest/v1/streaks*', (route) => away.then(() => route.continue()))
  await open('/')
  await press('Settings')
  await press('Save a copy of my data')
  await see(/Gathering your data, \d\d%/)
  await page.goBack()
  await see(GREETING)
  goOn()
  const saving = page.waitForEvent('download')
  await press('Settings')
  const copy = JSON.parse(readFileSync(await (await saving).path(), 'utf8'))
  await see("Saved to your browser's downloads.")
  if (copy.account.email !== person.email || copy.parts.water_logs.length !== 3500)
    throw new Error('Records are missing')
})

const sql = ({ person }: Stage, text: string) =>
  operate(text, [person.id], (person.client as unknown as { supabaseUrl: string }).supabaseUrl)
