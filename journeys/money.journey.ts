import { deepEqual } from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { allowNotices, until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'
import { tapAt } from './tap-at.ts'

journey(
  'An amount and a tap add an entry, once on a bad line too, and hidden amounts show with a tap',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const stored = async () =>
      (await person.client.from('money_entries').select('amount_minor, category, local_date').order('created_at'))
        .data ?? []
    const [today, yesterday] = await page.evaluate(() =>
      [0, 86_400_000].map((ago) => new Date(Date.now() - ago).toLocaleDateString('sv')),
    )
    const groceries = { amount_minor: 50000, category: 'groceries', local_date: today }

    await open('/money?add=1')
    await press('€ EUR')
    await see('Nothing added this month')
    // The next reminder asks for the field again.
    await page.waitForURL('**/money')
    await write('Amount in Euro', '500')
    await loseAnswer(/rest\/v1\/money_entries/)
    await press('Groceries')
    await see('Not saved. Check your connection and try again.')
    await press('Groceries')
    await see('Added €500 for Groceries.')
    await write('Amount in Euro', '12,50')
    await press('Today')
    await press('Yesterday')
    await press('Eating out')
    await see(/^Added €12\.50 for Eating out on /)
    deepEqual(await stored(), [groceries, { amount_minor: 1250, category: 'food', local_date: yesterday }])
    // Nobody hears that it is gone, and still the month doesn't count it.
    await loseAnswer(/rest\/v1\/money_entries/)
    await press('Undo')
    await see('Taken back.')
    deepEqual(await stored(), [groceries])

    await press('Your categories')
    await write('A new category', 'School fees')
    await press(/^Add$/)
    await see('Put away')
    await open('/money')
    await see('🏷️ School fees')
    await press('Settings')
    await page.evaluate(allowNotices)
    await press('10 pm')
    await see('That is inside quiet hours, so it comes at 21:30.')
    const goOn = await holdRequests(stage, /rest\/v1\/money_prefs/)
    await press('Hide amounts until I tap')
    await page.keyboard.press('Escape')
    await page.getByRole('dialog').waitFor({ state: 'detached' })
    await see('€••••')
    await stage.offline()
    goOn()
    await see("Your amounts aren't hidden. Try again.")
    await see('€500')
    await stage.online()
    await press('Settings')
    await press('Hide amounts until I tap')
    await until(
      async () => (await person.client.from('money_prefs').select('currency, hide_amounts')).data ?? [],
      ([prefs]) => prefs?.hide_amounts === true && prefs.currency === 'EUR',
    )
    // Of two presses on a slow line the last one counts.
    const send = await holdRequests(stage, /rest\/v1\/money_prefs/)
    await press('Hide amounts until I tap')
    await press('Hide amounts until I tap')
    send()
    await settled(page)
    await open('/money')
    await see('€••••')
    if (await page.getByText(/500/).count()) throw new Error('An amount shows')
    await page.getByRole('button', { name: 'Show amounts' }).first().click()
    await see('€500')
    await page
      .getByRole('button', { name: /^Groceries/ })
      .last()
      .click()
    await see('Receipt')
    await page.getByRole('button', { name: 'Back' }).last().click()
    await see('€500')

    // A line of an earlier day leads to that day, and what was written there tells no amount either.
    const days = Array.from({ length: 28 }, (_, at) => `2026-03-${String(at + 1).padStart(2, '0')}`)
    const petrol = { amount_minor: 300_000, currency: 'EUR', category: 'transport', note: 'petrol 3000' }
    await person.client.from('money_entries').insert(days.map((day) => ({ ...petrol, local_date: day })))
    await open('/money?date=2026-03-04')
    await see('From your day')
    await see('petrol ••••')
  },
)

journey('An amount that waits in its field is added once, and holds no other tap on its day', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer, offline, online } = stage
  const late = new Date(Date.now() - 2 * 86_400_000)
  late.setHours(23, 50, 0, 0)
  const dayAfter = (days: number) => new Date(late.getTime() + days * 86_400_000)
  const [before, second] = [-1, 1].map((days) => dayAfter(days).toLocaleDateString('sv'))
  const paid = { currency: 'EUR', category: 'food', local_date: before, amount_minor: 400 }
  await person.client.from('money_prefs').insert({ currency: 'EUR' })
  await person.client.from('money_entries').insert([paid, paid])
  await page.clock.install({ time: late })
  await open('/money')
  await write('Amount in Euro', '3')
  await untilKept(page, '"amount":"3"')
  await page.clock.setSystemTime(dayAfter(1))
  await page.reload()
  await press(/, €4$/)
  await see(/^Added €4/)
  await loseAnswer(/rest\/v1\/money_entries/)
  await press('Groceries')
  await see('Not saved. Check your connection and try again.')
  await untilKept(page, 'draftTried')
  await offline()
  await page.clock.setSystemTime(dayAfter(1.4))
  await page.reload()
  await press('Groceries')
  await see('Not saved. Check your connection and try again.')
  await online()
  await see(/^Added €3/)
  const { data } = await person.client.from('money_entries').select('amount_minor, local_date').gt('local_date', before)
  deepEqual(data?.map(({ amount_minor, local_date }) => `${amount_minor} ${local_date}`).sort(), [
    `300 ${second}`,
    `400 ${second}`,
  ])
})

/** Payments of every week, whose first day it is. */
async function dueToday({ page, person }: Stage, notes: string[]): Promise<string> {
  const today = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  const weekday = new Date(`${today}T12:00Z`).getUTCDay()
  const weekly = { amount_minor: 1500, currency: 'EUR', every: 'week', weekday, starts_on: today }
  await person.client.from('money_prefs').insert({ currency: 'EUR' })
  await person.client.from('money_recurring').insert(notes.map((note) => ({ ...weekly, note })))
  return today
}

journey('What repeats waits for a tap, and a day that was let go is asked for no more', async (stage) => {
  const { page, person, open, see, press } = stage
  const today = await dueToday(stage, ['Swimming', 'Choir'])
  const entries = async () => (await person.client.from('money_entries').select('note, due_on')).data ?? []

  await open('/money')
  await see('Swimming, €15')
  deepEqual(await entries(), [])
  // Nobody lets go by mistake what was added without an answer.
  await stage.loseAnswer(/rest\/v1\/money_entries/)
  await press('Add it')
  await until(
    async () => page.getByText('Swimming, €15').count(),
    (left) => left === 0,
  )
  await press('Not this time')
  await until(
    async () => page.getByText('Choir, €15').count(),
    (left) => left === 0,
  )
  await open('/money')
  await see('Swimming')
  if (await page.getByText('Due today').count()) throw new Error('It is asked for again')
  deepEqual(await entries(), [{ note: 'Swimming', due_on: today }])
})

journey('A double tap lets one payment go, and not the one that moves under the finger', async (stage) => {
  const { page } = stage
  await dueToday(stage, ['Swimming', 'Choir', 'Rent'])
  await stage.open('/money')
  const buttons = page.getByRole('button', { name: 'Not this time' })
  const left = (count: number) =>
    until(
      () => buttons.count(),
      (now) => now === count,
    )
  await left(3)
  await tapAt(buttons, 10_000)
  await left(2)
  await tapAt(buttons, 10_250)
  await atRest(page)
  await left(2)
  await tapAt(buttons, 11_000)
  await left(1)
})
