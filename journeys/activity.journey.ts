import { deepEqual, equal } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdRequests } from './hold-answer.ts'
import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('What was done today is written down by hand, once, and ticks a habit', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const { data } = await person.client.from('habits').insert({ name: 'Move' }).select('id').single()
  await person.client.from('habit_rules').insert({ habit_id: data?.id, metric: 'active_min', threshold: 20 })
  await open('/activity?log=1')
  await press(/^Stretch$/)
  await write('Name it, like push day', 'Slow morning')
  await write('Or type the minutes', '0')
  await press('Save to today')
  await see('Minutes should be a number.')
  await press('30 min')
  await offline()
  await press('Save to today')
  await see('Could not save this session. Check your connection and try again.')
  // Its kind comes back with its words.
  await page.keyboard.press('Escape')
  await press('Log a session')
  await online()
  const release = await holdRequests(stage, /activity_sessions/)
  await press('Save to today')
  // What is chosen from now on would go with the sheet.
  await page.getByRole('button', { name: '60 min', disabled: true }).waitFor()
  release()
  await see('Saved to today.')
  equal(await page.getByText('Nothing logged yet').count(), 0)
  await press('Steady')
  await see('30 min · Steady')
  await see('Your rule ticked a habit for today. Undo it on the habit if that is wrong.')
  const { data: stored } = await person.client.from('activity_sessions').select('kind, label')
  deepEqual(stored, [{ kind: 'stretch', label: 'Slow morning' }])
  await press(/^Undo$/)
  await see('Taken back.')
  await see('Nothing logged yet')
})

journey('The time of a workout is kept once, though its first answer got lost and it was corrected', async (stage) => {
  const { page, person, open, see, press, loseAnswer } = stage
  await open('/workout')
  await loseAnswer(/activity_sessions/)
  await press('Keep 30 min on today')
  await see('Not saved. Check your connection and try again.')
  await press('45 min')
  await press('Keep 45 min on today')
  await see("Kept on today's page: a 45 minute workout.")
  const stored = async () => (await person.client.from('activity_sessions').select('duration_s')).data
  deepEqual(await stored(), [{ duration_s: 2700 }])

  // The press has taken it back, and only its answer is missing: nobody is told that it failed.
  await loseAnswer(/activity_sessions/)
  await press('Undo')
  await page.getByRole('button', { name: /^Undo$/ }).waitFor({ state: 'detached' })
  await atRest(page)
  equal(await page.getByText('Could not undo that.').count(), 0)
  deepEqual(await stored(), [])
})

journey('A session that was typed before midnight and saved in the morning stays on its day', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const late = new Date()
  late.setHours(23, 50, 0, 0)
  await page.clock.install({ time: late })
  await open('/activity?log=1')
  await write('Name it, like push day', 'Late stretch')
  await untilKept(page, 'Late stretch')
  await page.clock.setSystemTime(late.getTime() + 9 * 3_600_000)
  await page.reload()
  await press('Log a session')
  await press('Save to yesterday')
  await see('Saved to yesterday.')
  const { data } = await person.client.from('activity_sessions').select('local_date')
  deepEqual(data, [{ local_date: late.toLocaleDateString('sv') }])
})
