import { settled } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { journey, type Stage, visitorJourney } from './stage.ts'

const GREETING = /Good (morning|afternoon|evening)|Still up|Winding down/
/** Of nobody yet, also when a journey is played again. */
const newAddress = () => `${crypto.randomUUID()}@example.com`

/** Where somebody arrives who has never been here. */
const WELCOME = 'What should people call you?'

visitorJourney('Somebody new signs in with a mailed code, after a wrong one', async (stage) => {
  const { open, see, press, write, mail, page, offline, online } = stage
  const address = newAddress()
  await open('/habits')
  await see('Welcome to Wendlow')
  await write('Email', address)
  await press('Email me a sign-in code')
  const { code } = await mail(address)
  await write('Verification code', code === '111111' ? '222222' : '111111')
  await press('Verify and sign in')
  await see("That code didn't work.")
  // Whoever asks for another one too soon isn't told that it was mailed, and may have mistyped the first.
  const said = {
    code: 429,
    error_code: 'over_email_send_rate_limit',
    msg: 'You can only request this after 9 seconds.',
  }
  const tooSoon = { status: 429, json: said, headers: { 'access-control-allow-origin': '*' } }
  await page.route(/auth\/v1\/otp/, (route) => route.fulfill(tooSoon), { times: 1 })
  await press('Use a different email')
  await press('Email me a sign-in code')
  await see('Too many tries. Wait a minute and try again.')
  await page.getByText('We emailed you a sign-in code.').waitFor({ state: 'hidden' })
  // As a keyboard in Dhaka writes it.
  await write(
    'Verification code',
    code.replace(/\d/g, (digit) => '০১২৩৪৫৬৭৮৯'.charAt(Number(digit))),
  )
  // A right one that nobody heard of isn't called wrong.
  await offline()
  await press('Verify and sign in')
  await see('No connection. Check your internet and try again.')
  await online()
  await press('Verify and sign in')
  await see(WELCOME)

  await open('/login')
  await see(WELCOME)
})

visitorJourney('Somebody signs in with Google, after changing their mind once', async (stage) => {
  const { open, see, press, page } = stage
  await open('/')
  await press('Continue with Google')
  await press('Cancel')
  await see("Google sign-in didn't finish.")
  await press('Continue with Google')
  await see('Choose an account')
  await page.getByRole('textbox', { name: 'Email' }).or(page.getByLabel('Another address')).fill(newAddress())
  const signedIn = await holdAnswer(stage, /auth\/v1\/token/)
  await press(/^Continue$/)
  // While the answer is late, nobody can sign in in another way: it would take their place.
  await page.getByRole('button', { name: 'Continue with Google', disabled: true }).waitFor()
  await signedIn()
  await see(WELCOME)
})

visitorJourney('An account is made with a password, confirmed, and opened with it', async (stage) => {
  const { open, see, press, write, mail, page } = stage
  const address = newAddress()
  await open('/')
  await press('Create an account')
  await write('Email', address)
  await write('Password', 'a quiet room')
  await press('Create account')
  await see('Account created.')
  await press('Already have an account?')
  await press(/^Sign in$/)
  await see('Confirm your email first. The link is in your inbox.')

  const { link } = await mail(address)
  await page.goto(link)
  await write('Password', 'a quiet room')
  await press(/^Confirm$/)
  await see('Your email is confirmed')

  await open('/')
  await press('Sign in with a password')
  await write('Email', address)
  await write('Password', 'a quiet room')
  await press(/^Sign in$/)
  await see(WELCOME)
})

/** `said` by the page where the account was made. */
const confirmWithCode = async (stage: Stage, said: string) => {
  const { open, see, press, write, mail, page } = stage
  const address = newAddress()
  await open('/')
  await press('Create an account')
  await write('Email', address)
  await write('Password', 'a quiet room')
  await press('Create account')
  await see(said)
  await press('Other ways to sign in')
  await press('Email me a sign-in code')
  await see('Check your email')
  await mail(address)
  const { code } = await mail(address)
  await write('Verification code', code)
  await press('Verify and sign in')
  await see(WELCOME)

  // On another phone.
  await page.goto(new URL('/metadata.json', page.url()).href)
  await page.evaluate(async () => {
    const deleting = indexedDB.deleteDatabase('wendlow')
    await new Promise((done) => {
      deleting.onsuccess = done
    })
  })
  await open('/')
  await press('Sign in with a password')
  await write('Email', address)
  await write('Password', 'a quiet room')
  await press(/^Sign in$/)
  await see(WELCOME)
}

visitorJourney('Whoever confirms a new account with a code keeps its password', (stage) =>
  confirmWithCode(stage, 'Account created.'),
)

visitorJourney('Whoever never heard that their account was made keeps its password', async (stage) => {
  await stage.loseAnswer(/auth\/v1\/signup/)
  await confirmWithCode(stage, 'No connection.')
})

journey('Whoever has signed in stays signed in', async ({ open, see, page }) => {
  await open('/')
  await see('Noor')
  await page.reload()
  await see('Noor')
})

journey('Whoever is signed out from another phone is told so, and finds what they were writing', async (stage) => {
  const { person, open, see, press, write, page } = stage
  await open('/diary')
  await see('Another question')
  await write('Your page', 'Half a thought')
  await person.client.auth.signOut()
  // The app stays open: its next request is the first to hear of it.
  await press('Save')
  await see('You were signed out elsewhere')
  await press('Sign in with a password')
  await page.getByRole('textbox', { name: 'Email' }).fill(person.email)
  await page.getByLabel('Password', { exact: true }).fill(person.password)
  await press(/^Sign in$/)
  await see(GREETING)
  await open('/diary')
  await see('Half a thought')
})

journey('Whoever signs out on a slow line and is back in another tab meanwhile stays there', async (stage) => {
  const { open, see, press, page, context, person } = stage
  await open('/settings')
  const other = await context.newPage()
  await other.goto(page.url())
  const goOn = await holdRequests(stage, /auth\/v1\/logout/)
  await press('Sign out')
  await see('Welcome to Wendlow')
  await other.getByText('Sign in with a password').click()
  await other.getByRole('textbox', { name: 'Email' }).fill(person.email)
  await other.getByLabel('Password', { exact: true }).fill(person.password)
  await other.getByRole('button', { name: /^Sign in$/ }).click()
  await other.getByText(GREETING).first().waitFor()
  goOn()
  await settled(page)
  await other.reload()
  await settled(other)
  await other.getByText(GREETING).first().waitFor()
})

journey('Whoever signs in next has an app that knows nothing of the last person, in every tab', async (stage) => {
  const { open, see, press, page, context, another } = stage
  const { person: ben } = await another('Ben')
  const report = { _on: true, _weekday: 0, _hour: 19, _tz: 'UTC' }
  await ben.client.rpc('set_weekly_report', report)
  await open('/logbook')
  const other = await context.newPage()
  await other.goto(page.url())
  await other.getByText('Weekly report').first().waitFor()

  // Switched on and off again while the line hangs, the second waits for the first.
  const goOn = await holdRequests(stage, /rpc\/set_weekly_report/)
  const own = page.getByRole('switch', { name: 'Weekly report' })
  await own.click()
  await page.getByRole('switch', { name: 'Weekly report', checked: true }).waitFor()
  await own.click()
  await press('Back')
  await press('Settings')
  await press('Sign out')
  await see('Welcome to Wendlow')
  await press('Sign in with a password')
  await page.getByRole('textbox', { name: 'Email' }).fill(ben.email)
  await page.getByLabel('Password', { exact: true }).fill(ben.password)
  await press(/^Sign in$/)
  await see(GREETING)
  goOn()
  await settled(page)
  const { data } = await ben.client.from('weekly_report_prefs').select('is_on').eq('user_id', ben.id).single()
  if (!data?.is_on) throw new Error("The last person's press went out in the name of the next one")

  // Once it is looked at.
  await other.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  // His name stands in the side menu, which is closed.
  await other.getByText('Ben').first().waitFor({ state: 'attached' })
})

journey('A tap on a notification opens its screen', async (stage) => {
  const { open, see, press } = stage
  await open('/')
  await see(GREETING)
  await notify(stage, { title: 'Time to stretch', body: 'Your habit for the morning.', data: { url: '/habits' } })
  await stage.page.reload()
  await press('Time to stretch')
  await see('No habits yet')
})

/** Puts a notification that is due among those that the app has laid. */
const notify = ({ page }: Stage, content: object) =>
  page.evaluate(async (content) => {
    const opening = indexedDB.open('wendlow')
    const db = await new Promise<IDBDatabase>((done) => {
      opening.onsuccess = () => done(opening.result)
    })
    const writing = db.transaction('store', 'readwrite')
    const notice = { identifier: 'test', content, at: Date.now() }
    writing.objectStore('store').put(JSON.stringify(notice), 'wendlow.browser.notice:test')
    await new Promise((done) => {
      writing.oncomplete = done
    })
    db.close()
  }, content)
