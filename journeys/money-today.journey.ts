import { equal } from 'node:assert/strict'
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
