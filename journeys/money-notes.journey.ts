import { deepEqual, equal } from 'node:assert/strict'
import type { FileChooser } from 'playwright-core'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey(
  'An entry is changed, repeats, gets another receipt though an answer is lost, and goes with it',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer, offline, online } = stage
    const { client } = person
    await client.from('money_prefs').insert({ currency: 'PKR' })
    const day = '2026-01-31'
    const rent = { local_date: day, amount_minor: 5_000_000, currency: 'PKR', category: 'home', note: 'Rent' }
    const { data: entry } = await client.from('money_entries').insert(rent).select('id').single()
    const id = entry?.id ?? ''
    const stored = async () => {
      const columns = 'amount_minor, note, paid_with, receipt_path'
      return (await client.from('money_entries').select(columns).eq('id', id).maybeSingle()).data
    }
    const files = async () => {
      const { data } = await client.storage.from('money-receipts').list(person.id)
      return (data ?? []).map(({ name }) => `${person.id}/${name}`)
    }

    // Whether it repeats isn't known yet.
    const rules = await holdAnswer(stage, /rest\/v1\/money_recurring/)
    await open(`/money-entry?id=${id}`)
    await page.getByRole('button', { name: "Doesn't repeat", disabled: true }).waitFor()
    await rules()
    await write('Amount', '12.345')
    await press('Save')
    await see('Use an amount like 1200 or 12.50.')
    await press('Bank transfer')
    await press('Every month on the 31st')
    await see(/In shorter months, it comes on the last day\./)
    await write('Amount', '52,000')
    await untilKept(page, '52,000')
    await open(`/money-entry?id=${id}`)
    await see('Picked up where you left off.')
    await press('Save')
    await see('Saved.')
    await see('Repeats: Every month on the 31st. You can pause or stop it in Money settings.')
    deepEqual(await stored(), { amount_minor: 5_200_000, note: 'Rent', paid_with: 'bank', receipt_path: null })

    const choose = async (picture: Parameters<FileChooser['setFiles']>[0]) => {
      const [chooser] = await Promise.all([page.waitForEvent('filechooser'), press('Choose a photo')])
      await chooser.setFiles(picture)
    }
    // Its paper may be gone by the time there is a connection again.
    await offline()
    await choose('assets/pictures/icon.png')
    await see("The receipt couldn't be attached. Try again.")
    await online()
    await open(`/money-entry?id=${id}`)
    await page.getByText('Try again', { exact: true }).last().click()
    const first = (await until(stored, (row) => !!row?.receipt_path))?.receipt_path
    await press('Replace')
    // The row names the new photo, and nobody hears of it.
    await loseAnswer(/rest\/v1\/money_entries/)
    await choose('assets/pictures/icon.png')
    const second = (await until(stored, (row) => row?.receipt_path !== first))?.receipt_path
    await until(files, (left) => left.length === 1)
    deepEqual(await files(), [second])
    // What is no picture takes nothing's place.
    await press('Replace')
    await choose({ name: 'torn.jpg', mimeType: 'image/jpeg', buffer: Buffer.from('no picture') })
    await see("That photo couldn't be read. Try another one.")
    deepEqual(await files(), [second])
    await press('Keep this one')
    // Whoever leaves while it is attached, and comes back, isn't told that it couldn't be.
    await open(`/money?date=${day}`)
    const itsRow = page.getByRole('button', { name: /^Home, .*Rent/ })
    await itsRow.click()
    const goOn = await holdRequests(stage, /object\/money-receipts/)
    await press('Replace')
    await choose('assets/pictures/icon.png')
    await press('Back')
    await itsRow.click()
    await see('Saving the receipt…')
    goOn()
    await page.getByRole('button', { name: 'Replace', exact: true }).waitFor()
    equal(await page.getByText("The receipt couldn't be attached. Try again.").count(), 0)
    await page.route(/money-receipts/, (route) => route.abort())
    await open(`/money-entry?id=${id}`)
    await see("The receipt didn't load this time.")
    await page.unroute(/money-receipts/)
    await press(/^Try again$/)
    await press('Open the receipt')
    await page.getByRole('img', { name: 'Receipt photo' }).waitFor()
    await page.keyboard.press('Escape')

    await press('Delete this entry')
    await see('It is gone for good, receipt and all.')
    await press(/^Delete$/)
    equal(await until(stored, (row) => row === null), null)
    await until(files, (left) => left.length === 0)

    // Deleted on another phone while it is changed here, it leaves the words to copy.
    const taxi = { local_date: '2026-12-01', amount_minor: 900, currency: 'PKR' }
    const { data: lost } = await person.client.from('money_entries').insert(taxi).select('id').single()
    await open(`/money-entry?id=${lost?.id}`)
    await write('Note', 'Home from the clinic')
    await person.client.from('money_entries').delete().eq('id', lost?.id)
    await press('Save')
    await see("This entry isn't here anymore.")
    await see('Home from the clinic')
  },
)

journey(
  'What is lent is written down once though the answer is lost, and a committee tells whose turn it is',
  async (stage) => {
    const { page, person, open, see, press, write, loseAnswer } = stage
    const { client } = person
    await client.from('money_prefs').insert({ currency: 'PKR' })
    const notes = async () => {
      const { data } = await client.from('money_owe').select('person, amount_minor, settled_on').order('created_at')
      return data ?? []
    }
    const lend = async (who: string, amount: string) => {
      await write('Who', who)
      await write('Amount in Pakistani rupee', amount)
      await press('Add')
    }

    await open('/money-owe')
    await see('Nothing added yet.')
    await loseAnswer(/rest\/v1\/money_owe/)
    await lend('Ali', '500')
    await see("That didn't save. Try again.")
    await press('Add')
    await see('Added Rs 500 lent to Ali.')
    await lend('Nida', '300')
    await see('Added Rs 300 lent to Nida.')
    await see('Others owe you Rs 800')
    deepEqual(await notes(), [
      { person: 'Ali', amount_minor: 50_000, settled_on: null },
      { person: 'Nida', amount_minor: 30_000, settled_on: null },
    ])
    const note = /money_owe\?.*\bid=eq/
    // It is sent once more by itself.
    await page.route(note, (route) => route.abort(), { times: 2 })
    await press('Settled, Ali')
    await see("That didn't save. Try again.")
    const letAnswer = await holdAnswer(stage, note)
    await press('Settled, Nida')
    await see("That didn't save. Try again.")
    await press('Settled, Ali')
    await until(notes, (left) => left.every((note) => note.settled_on))
    await letAnswer()
    await press(/^Settled ?2$/)
    await press('Not settled, Nida')
    await see('Others owe you Rs 300')
    await press('Remove, Ali')
    await page.getByRole('dialog').getByText('Remove', { exact: true }).click()
    await until(notes, (left) => left.length === 1)

    await client.from('money_prefs').update({ hide_amounts: true }).eq('user_id', person.id)
    await open('/money-owe')
    await see('Others owe you Rs ••••')

    await open('/money-committee')
    await write('Name', 'Office committee')
    await write(/^What each member puts in/, '5000')
    await press('6')
    await press('3')
    await see(/^Your turn: 3rd, .* · Rs 30,000$/)
    await press(/^Add$/)
    await see('Added Office committee.')
    await see('Turn 1 of 6 · Rs •••• each')
    await press('Paid this turn')
    await see('End this committee')
    const paid = await until(
      async () => (await client.from('money_committee_paid').select('period')).data ?? [],
      (rows) => rows.length > 0,
    )
    deepEqual(paid, [{ period: 1 }])
    await press('End this committee')
    await press('End it')
    await see('What each member puts in')
  },
)
