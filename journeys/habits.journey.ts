import { journey } from './stage.ts'

const DAY_MS = 86_400_000

journey('A first habit is made from an idea, and others are ticked, refused and skipped', async (stage) => {
  const { page, open, see, press, write, offline, online } = stage
  await open('/habits')
  await press('New habit')
  await see('Build your first habit')
  await press('Food and water')
  await press('💧 Drink water')
  await press('Add habit')
  await see('Remind me daily?')
  await press('Not now')
  await press('Drink water: 0 of 8. Add one')
  await press('Drink water: 1 of 8. Add one')
  await see('2 of 8 today. Tap the ring for one more.')

  await press('New habit')
  await write('Habit (e.g. Read 20 min)', 'Read')
  await press('Add habit')
  await press('Not now')
  await press('Read: mark done')
  await see('1 to go')
  await offline()
  await press('Read: done, tap to undo')
  await see("Couldn't save that. Check your connection and try again.")
  await see('1 to go')
  await online()

  await page.getByRole('button', { name: 'Read: done, tap to undo' }).click({ delay: 500 })
  await see('Skip Read today')
  await press('Ill')
  await press('Mark skipped')
  await see(/1 skipped/)
  await page.reload()
  await see(/1 skipped/)
  await see('2 of 8 today. Tap the ring for one more.')

  await press('Archive Read')
  await see('Archived Read.')
  await press(/^Undo$/)
  await see(/1 skipped/)
})

journey('A phone left open overnight asks for the new day', async ({ page, person, open, see, press }) => {
  await person.client.from('habits').insert({ name: 'Walk' })
  await open('/habits')
  await press('Walk: mark done')
  await see('All done today 🎉')
  await page.clock.setSystemTime(Date.now() + DAY_MS)
  await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await see('Tap a ring to check one off')
  await press('Walk: mark done')
  await see('All done today 🎉')
  // Both days are kept, each once.
  const days = async () => (await person.client.from('habit_logs').select('date')).data?.length
  while ((await days()) !== 2) await page.waitForTimeout(100)
})
