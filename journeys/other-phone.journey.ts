import { deepEqual } from 'node:assert/strict'
import { journey } from './stage.ts'

const today = () => new Date().toLocaleDateString('sv')

journey('What another phone has written stands beside the words from here, until one has chosen', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const { client } = person
  const save = (name: string) => page.getByRole('button', { name, exact: true }).click()
  const id = crypto.randomUUID()
  const plan = { id, title: 'Walk', type: 'custom', duration_days: 5, start_date: today() }
  await client.rpc('create_plan', { _plan: plan, _tasks: [], _habits: [] })

  // The first words of a day.
  await open(`/plan/${id}`)
  await press('Good')
  await write('One line about it, if you want', 'Cold, but out')
  const row = { plan_id: id, local_date: today(), feel: 1, note: 'Rain all day' }
  const { error } = await client.from('plan_checkins').insert(row)
  if (error) throw error
  await save('Check in')
  await see('Since you began here, this was saved on another phone:')
  await see('Rain all day')
  await press('Keep mine')
  await save('Save change')
  await see(/^Checked in at .* · Good$/)
  const said = async () => (await client.from('plan_checkins').select('feel, note')).data
  deepEqual(await said(), [{ feel: 3, note: 'Cold, but out' }])

  // What is changed later.
  await press("Change today's check in")
  await write('One line about it, if you want', 'Cold')
  await client.from('plan_checkins').update({ note: 'Cold, and worth it' }).eq('plan_id', id)
  await save('Save change')
  await see('Cold, and worth it')
  await press('Take the other')
  await press('Cancel')
  await see(/^Checked in at .* · Good$/)
  deepEqual(await said(), [{ feel: 3, note: 'Cold, and worth it' }])
})
