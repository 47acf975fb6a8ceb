import assert from 'node:assert/strict'
import { operate } from '../backend/testing.ts'
import { holdRequests } from './hold-answer.ts'
import { scrollTo } from './scroll-to.ts'
import { journey, type Stage } from './stage.ts'

async function openBills({ open, press, see }: Stage, circle: string) {
  await open(`/chat/${circle}?kind=circle&title=Crew`)
  await press('Photo, file, poll and more')
  await press('Split a bill')
  await see(/No money moves/)
}

journey('A circle splits a bill, and each one settles their part', async (ada) => {
  const { person, page, see, press, write } = ada
  const ben = await ada.another('Ben')
  const { data } = await person.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  const circle = data?.id ?? ''
  const { supabaseUrl: url } = person.client as unknown as { supabaseUrl: string }
  await ben.person.client.rpc('join_circle', { code: data?.join_code })

  await openBills(ada, circle)
  await see(/^No bills yet/)
  await press('New bill')
  await see('Choose a currency.')
  await press('€ EUR')
  await write(/^What was it for/, 'Dinner')
  await write('What it came to', '25')
  await press('Custom amounts')
  await write('You, their part', '10')
  await see('€10 of €25 so far. €15 to go.')
  await write('Ben, their part', '15')
  // The answer is lost, not the bill: the next press finds it.
  await ada.loseAnswer(/create_circle_bill/)
  await press('Save bill')
  await see("Couldn't save the bill. Check your connection and try again.")
  // It stays open until the list below it has the bill: somebody would add that once more.
  const list = await holdRequests(ada, /rpc\/open_circle_bills/)
  await press('Save bill')
  await page.waitForTimeout(1500)
  assert.equal(await page.getByRole('button', { name: 'Save bill' }).count(), 1)
  list()
  await see('Ben owes you €15')
  await page.getByRole('button', { name: 'Save bill' }).waitFor({ state: 'detached' })
  assert.equal((await person.client.from('circle_bills').select('id')).data?.length, 1)

  // Without a connection the bills stay, and the press can be done again.
  await ada.offline()
  await page.getByLabel('Mark settled for Ben').click()
  await see("Couldn't mark it settled. Try again.")
  await ada.online()
  // Whoever closes the bills meanwhile and comes back finds it still being marked, and reads there where that fails.
  const markAndReturn = async () => {
    const goOn = await holdRequests(ada, /rpc\/settle_share/)
    await page.getByLabel('Mark settled for Ben').click()
    await page.keyboard.press('Escape')
    await press('Photo, file, poll and more')
    await press('Split a bill')
    await see('Dinner')
    assert.equal(await page.getByLabel('Mark settled for Ben').count(), 0)
    return goOn
  }
  await page.route(/rpc\/settle_share/, (route) => route.abort(), { times: 2 })
  const fail = await markAndReturn()
  fail()
  await see("Couldn't mark it settled. Try again.")
  const goOn = await markAndReturn()
  goOn()
  await page.getByLabel('Undo settled for Ben').click()
  await see('Ben owes you €15')

  // Many were settled since; what is still open on the oldest is not forgotten.
  await operate(
    `with later as (
       insert into circle_bills (circle_id, title, currency, total_minor, paid_by, created_at)
       select $1, 'Taxi ' || n, 'EUR', 500, $2, now() + make_interval(mins => n) from generate_series(1, 39) n returning id
     ) insert into circle_bill_shares (bill_id, user_id, share_minor, settled_at) select id, $3, 500, now() from later`,
    [circle, person.id, ben.person.id],
    url,
  )
  await openBills(ben, circle)
  await ben.see('You owe Noor €15')
  const settle = ben.page.getByLabel('Mark settled for You')
  await ben.page.getByText(/^Taxi/).first().hover()
  await scrollTo(ben.page, settle)
  await settle.click()
  await ben.page.getByLabel('Undo settled for You').last().waitFor()

  await openBills(ada, circle)
  await see('Nothing open between you and anyone here.')
  await see('Taxi 39')
  await page.getByLabel('Delete this bill').first().click()
  await page.getByRole('dialog', { name: 'Delete this bill?' }).getByRole('button', { name: 'Delete' }).click()
  await page.getByText('Taxi 39').waitFor({ state: 'detached' })

  // With the last bill goes what is owed.
  await operate(`delete from circle_bills where circle_id = $1 and title <> 'Dinner'`, [circle], url)
  await operate('update circle_bill_shares set settled_at = null where user_id = $1', [ben.person.id], url)
  await openBills(ada, circle)
  await see('Ben owes you €15')
  await page.getByLabel('Delete this bill').click()
  await page.getByRole('dialog', { name: 'Delete this bill?' }).getByRole('button', { name: 'Delete' }).click()
  await see(/^No bills yet/)
  assert.equal(await page.getByText('Ben owes you €15').count(), 0)
})
