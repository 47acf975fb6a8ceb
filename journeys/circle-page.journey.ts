import assert from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

/** Somebody's circle with a habit that a walk ticks. */
async function newCircle({ person: { client } }: Stage) {
  const { data } = await client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const { id = '', join_code = '' } = data ?? {}
  await client.from('circle_habits').insert({ circle_id: id, name: 'Walk 30 minutes', source: 'walk' })
  return { path: `/circle/${id}`, code: join_code }
}

const joins = async ({ person }: Stage, code: string) => void (await person.client.rpc('join_circle', { code }))

journey("A circle's run holds while one is away and another joins", async (ada) => {
  const { path, code } = await newCircle(ada)
  const [ben, cleo] = await Promise.all([ada.another('Ben'), ada.another('Cleo')])
  await joins(ben, code)
  await ada.open(path)
  await ada.see('Nobody has yet today')
  await ada.press('I did it today')
  await ada.see('1 of 2 have done it today')

  // A walk that is written down counts here too, once its walker agrees.
  await ben.open('/')
  await ben.press('Add to today')
  await ben.press(/^Walk$/)
  await ben.press(/^30 min$/)
  await ben.see('Tick Crew when you log?')
  await ben.press(/^Yes$/)
  await ben.see(/Also ticked in Crew/)
  await ben.page.keyboard.press('Escape')
  await ben.page.getByLabel(/^Ticked: .*, Crew$/).waitFor()
  await ben.open(path)
  await ben.see('One day, together')
  await ben.press("I'm away")
  await ben.press('Today only')
  await ben.page.getByRole('dialog').getByRole('button', { name: "I'm away" }).click()
  await ben.see("You're away today")

  await joins(cleo, code)
  await cleo.open(path)
  await cleo.see('1 of 2 have done it today')
  await cleo.press('I did it today')
  await cleo.see('One day, together')
  await ada.page.reload()
  await ada.see('One day, together')
  await ada.see('Away today')
})

journey(
  'A long run goes on while a friend joins, and while another one still has yesterday before them',
  async (ada) => {
    const { path, code } = await newCircle(ada)
    const [ben, cleo] = await Promise.all([ada.another('Ben'), ada.another('Cleo')])
    await joins(ben, code)
    const url = (ada.person.client as unknown as { supabaseUrl: string }).supabaseUrl
    const id = path.replace('/circle/', '')
    await operate(`update circle_members set joined_at = joined_at - interval '1 year' where circle_id = $1`, [id], url)
    // Ada lives a day ahead of Ben: she has done it on 42 days, he on the first 40 of them.
    const today = new Date().toLocaleDateString('sv')
    await operate(
      `insert into circle_habit_checkins (habit_id, user_id, local_date)
     select h.id, m.user_id, $2::date - ago from circle_habits h join circle_members m using (circle_id), generate_series(-1, 40) ago
     where circle_id = $1 and (m.user_id = $3 or ago > 0)`,
      [id, today, ada.person.id],
      url,
    )
    await joins(cleo, code)
    await ada.page.clock.setSystemTime(Date.now() + 86_400_000)
    await ada.open(path)
    await ada.see('1 of 3 have done it today')
    await ada.see('40 days, nobody missing')
  },
)

journey(
  'Whoever is bothered in a circle reports and blocks, and an owner who leaves reads who follows',
  async (ada) => {
    const { path, code } = await newCircle(ada)
    const ben = await ada.another('Ben')
    await joins(ben, code)
    await ada.open(path)
    await ada.press('Manage members')
    await ada.page.getByRole('dialog').getByRole('button', { name: /Ben/ }).click()
    await ada.press(/^Profile$/)
    await ada.press(/^Report$/)
    await ada.press(/^Spam/)
    await ada.page.getByRole('dialog').getByRole('button', { name: 'Report', exact: true }).click()
    await ada.see('Reported')
    await ada.press(/^Done$/)
    await ada.press(/^Block$/)
    await ada.see('Block Ben?')
    await ada.page.getByRole('button', { name: 'Block', exact: true }).last().click()
    await ada.see(/^Unblock$/)
    await ada.open(path)
    await ada.press('Leave circle')
    await ada.see(/Ben will look after it from then on/)
  },
)

journey('An owner sets up a circle, and whoever is removed reads nothing more', async (ada) => {
  const { path, code } = await newCircle(ada)
  const ben = await ada.another('Ben')
  await joins(ben, code)
  // Nothing is told to his page, or it would know of his removal before he presses.
  await ben.context.routeWebSocket(/realtime/, () => {})
  await ben.open(path)
  await ben.see('2 members')

  await ada.open(path)
  await ada.press('Rename the circle')
  await ada.write('Circle name', 'Night owls')
  await ada.press(/^Rename$/)
  await ada.page.getByRole('heading', { name: 'Night owls' }).waitFor()
  await ada.press('General circle')
  await ada.press(/^Support/)
  await ada.see('Support circles stay private, so the people in them can speak freely.')
  await ada.press('Manage members')
  await ada.page.getByRole('dialog').getByRole('button', { name: /Ben/ }).click()
  await ada.press('Make admin')
  await ada.press('Remove admin')
  await ada.page.keyboard.press('Escape')

  // On such a line whoever has the page open meanwhile finds out at their next press.
  await ada.press('Remove Ben')
  await ada.see(/will lose access to this circle/)
  await ada.press(/^Remove$/)
  await ada.see('1 member')
  await ben.press('I did it today')
  await ben.see("You aren't in this circle")
  await ben.page.getByText('Night owls').waitFor({ state: 'detached' })

  await ada.press('Leave circle')
  await ada.press(/^Leave$/)
  await ada.page.getByRole('heading', { name: 'Night owls' }).waitFor({ state: 'detached' })
  await ada.open(path)
  await ada.see("You aren't in this circle")
})

journey('Whoever is removed from a circle sees nothing more of its open chat, nor of its page', async (ada) => {
  const { path, code } = await newCircle(ada)
  const circle = path.replace('/circle/', '')
  const [ben, cleo] = await Promise.all([ada.another('Ben'), ada.another('Cleo')])
  await Promise.all([joins(ben, code), joins(cleo, code)])
  await ada.person.client
    .from('circle_messages')
    .insert({ circle_id: circle, user_id: ada.person.id, content: 'The key is under the mat' })
  await ben.open(`/chat/${circle}?kind=circle&title=Crew`)
  await ben.see('The key is under the mat')
  await cleo.open(path)
  await cleo.see('Nobody has yet today')
  await cleo.write(/^Answer first/, 'The smell of rain')
  await cleo.press('New goal')
  await cleo.write(/^Title/, 'Morning walks')
  await cleo.write(/^Daily action/, 'Out before eight')
  const members = ada.person.client.from('circle_members').delete().eq('circle_id', circle)
  await members.in('user_id', [ben.person.id, cleo.person.id])
  await ben.see("You aren't in this circle, or no longer.")
  await cleo.see("You aren't in this circle")
  for (const words of ['The smell of rain', 'Morning walks', 'Out before eight']) await cleo.see(words)
})

journey('Before a circle may read their diary, somebody is asked as soon as they press', async (ada) => {
  const { path } = await newCircle(ada)
  const share = ada.page.getByRole('switch', { name: 'Share my private entries with this circle' })
  await ada.open(path)
  await share.waitFor()
  await settled(ada.page)
  const release = await holdRequests(ada, /rest\/v1/)
  await share.click()
  await ada.see('Share your private entries with Crew?')
  await ada.see(/^Everyone in this circle can then read all entries you keep private/)
  release()
  await ada.page.getByRole('button', { name: 'Share', exact: true }).last().click()
  await share.and(ada.page.locator('[aria-checked=true]')).waitFor()
})

journey('Whoever stops sharing their diary on a dead line hears that the circle may still read it', async (ada) => {
  const { page, person, open, see, press, offline } = ada
  const { path } = await newCircle(ada)
  const share = { circle_id: path.replace('/circle/', ''), user_id: person.id }
  await person.client.from('circle_diary_shares').insert(share)
  await open('/circles')
  await press(/^Crew/)
  const shares = page.getByRole('switch', { name: 'Share my private entries with this circle', checked: true })
  await shares.waitFor()
  const fail = await holdRequests(ada, /circle_diary_shares/)
  await shares.click()
  await press('Back')
  await offline()
  fail()
  await see("Crew may still read your private entries. That didn't save.")
  await press(/^Crew/)
  await shares.waitFor()
})

journey('Whoever stops sharing their diary and goes on is told who may still read it', async (ada) => {
  const { page, person, open, see, press } = ada
  const { path } = await newCircle(ada)
  // From the old switch for all circles, the tab asks about it once.
  const share = { circle_id: path.replace('/circle/', ''), user_id: person.id, carried: true }
  await person.client.from('circle_diary_shares').insert(share)
  const said = "Crew may still read your private entries. That didn't save."
  const turnOff = async (name: string) => {
    await page.getByRole('switch', { name, checked: true }).click()
    await page.getByRole('switch', { name, checked: false }).waitFor()
  }
  await page.route(/circle_diary_shares/, (route) =>
    route.request().method() === 'DELETE'
      ? route.fulfill({ status: 500, json: { message: 'broken' } })
      : route.fallback(),
  )
  await open('/circles')
  await see('Who can read your private entries')
  const failOnTab = await holdRequests(ada, /circle_diary_shares/)
  await turnOff('Share my private entries with Crew')
  await page.getByRole('tab', { name: 'Today' }).click()
  failOnTab()
  await see(said)

  await open(path)
  await see('Share my private entries with this circle')
  const failOnPage = await holdRequests(ada, /circle_diary_shares/)
  await turnOff('Share my private entries with this circle')
  await press(/chat/i)
  await page.waitForURL(/chat/)
  failOnPage()
  await see(said)
})

journey('Nobody gives on a code that is being replaced, nor takes a circle for private that opens', async (ada) => {
  const { page, person, open, see, press } = ada
  const { path } = await newCircle(ada)
  await open('/circles')
  await press(/^Crew/)
  const share = page.getByRole('button', { name: 'Share', exact: true })
  await see('Invite code')
  const renew = await holdRequests(ada, /rotate_circle_code/)
  await press('New code')
  await page.getByRole('dialog').getByRole('button', { name: 'New code' }).click()
  await see('One moment')
  assert.equal(await share.isEnabled(), false)
  renew()
  await press('New code')
  await page.keyboard.press('Escape')
  assert.equal(await share.isEnabled(), true)

  // Another admin has made a new one meanwhile.
  await page.evaluate(() => {
    const value = async ({ text }: { text: string }) => void Object.assign(window, { shared: text })
    Object.defineProperty(navigator, 'share', { value })
  })
  const { data: code } = await person.client.rpc('rotate_circle_code', { _circle: path.replace('/circle/', '') })
  await share.click()
  const shared = await page.waitForFunction(() => (window as { shared?: string }).shared)
  assert.match(`${await shared.jsonValue()}`, new RegExp(`join/${code}$`))

  const openUp = await holdRequests(ada, /set_circle_visibility/)
  const choices = page.getByRole('radiogroup', { name: 'Who can join?' })
  await press(/^Who can join/)
  await choices.getByRole('radio', { name: /^Public/ }).click()
  await press('Make it public')
  await page.keyboard.press('Escape')
  await choices.waitFor({ state: 'detached' })
  await press('Back')
  await press(/^Crew/)
  await press(/^Who can join/)
  await choices.getByRole('radio', { name: /^Private/ }).click({ force: true })
  await settled(page)
  assert.equal(await choices.isVisible(), true)
  openUp()
  await choices.waitFor({ state: 'detached' })
  await see('Who can join: Public')
})
