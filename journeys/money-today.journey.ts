import { deepEqual, equal } from 'node:assert/strict'
import { holdRequests } from './hold-answer.ts'
import { journey } from './stage.ts'

journey(
  'A usual amount is two taps on Today, counts once though its answer is lost, and shows only to whoever asks',
  async (stage) => {
    const { page, person, open, see, press, loseAnswer } = stage
    const { client } = person
    const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
    const entries = () => client.from('money_entries')
    const coffee = { local_date: today, amount_minor: 50_000, currency: 'PKR', category: 'food' }
    await client.from('money_prefs').insert({ currency: 'PKR' })
    await entries().insert(coffee)
    const count = async () => (await entries().select('id')).data?.length ?? 0

    // The day's line names it, too.
    const chip = page.getByRole('button', { name: 'Eating out', exact: true })
    await open('/')
    await chip.click()
    await see('Your usual for Eating out')
    await loseAnswer(/rest\/v1\/money_entries/)
    await press(/^Rs 500$/)
    await see('Not saved. Check your connection and try again.')
    await press(/^Rs 500$/)
    await see('Added Rs 500 for Eating out.')
    equal(await count(), 2)
    await chip.click()
    await press(/^Rs 500$/)
    // Once that is added, "Undo" is for it.
    await page.getByText('Your usual for Eating out').waitFor({ state: 'detached' })
    equal(await count(), 3)
    await press('Undo')
    await see('Taken back.')
    equal(await count(), 2)

    await client.from('money_prefs').update({ hide_amounts: true }).eq('user_id', person.id)
    await open('/')
    await see(/Spent Rs ••••/)
    await chip.click()
    await press(/^Rs ••••$/)
    await see(/^Rs 500$/)
    equal(await count(), 2)
    await press(/^Groceries$/)
    await page.waitForURL(/\/money/)
  },
)

journey('An "Undo" that fails once the next amount was added says so, and the next one is for that', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const paid = (amount_minor: number) => ({ local_date: today, amount_minor, currency: 'PKR', category: 'food' })
  await person.client.from('money_prefs').insert({ currency: 'PKR' })
  await person.client.from('money_entries').insert([paid(50_000), paid(30_000)])
  const stored = async () => {
    const { data } = await person.client.from('money_entries').select('amount_minor').order('created_at')
    return (data ?? []).slice(2).map(({ amount_minor }) => amount_minor / 100)
  }
  const ways = {
    '/': async (amount: number) => {
      await page.getByRole('button', { name: 'Eating out', exact: true }).click()
      await press(new RegExp(`^Rs ${amount}$`))
    },
    '/money': async (amount: number) => {
      await write(/^Amount in/, String(amount))
      await press(/^Eating out$/)
    },
  }
  for (const [path, add] of Object.entries(ways)) {
    await open(path)
    await add(500)
    await see('Added Rs 500 for Eating out.')
    const goOn = await holdRequests(stage, /money_entries\?.*\bid=eq/)
    await press('Undo')
    await add(300)
    await see('Added Rs 300 for Eating out.')
    await stage.offline()
    goOn()
    await see(/^Rs 500 for Eating out wasn't taken back/)
    await stage.online()
    equal(await page.getByText(/^Not taken back/).count(), 0)
    await press('Undo')
    await see(/^Taken back\.$/)
    deepEqual(await stored(), path === '/' ? [500] : [500, 500])
  }

  // What is deleted on its own page isn't offered to be taken back.
  await open('/')
  await ways['/'](300)
  await press('Add a note or receipt')
  await press('Delete this entry')
  await press(/^Delete$/)
  await see('Spent something?')
  await page.getByText('Added Rs 300 for Eating out.').waitFor({ state: 'detached' })
})
