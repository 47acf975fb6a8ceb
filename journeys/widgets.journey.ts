import { journey } from './stage.ts'

journey('What is tapped on the home screen stands in the app', async ({ page, person, open, see, press }) => {
  await person.client.from('habits').insert({ name: 'Read' })
  await open('/gallery?part=Widgets')
  await press('Read: mark done')
  // The home screen works on while nobody looks; this page wouldn't.
  const saved = page.waitForResponse(
    (answer) => /mood_checkins/.test(answer.url()) && answer.request().method() === 'POST',
  )
  await press('Calm')
  await saved
  // All four of its kind follow.
  await page.getByRole('button', { name: 'Read: done, tap to undo' }).nth(3).waitFor()
  await open('/')
  await see(/Checked in at .* · Calm/)
  await page.getByRole('checkbox', { name: 'Read', checked: true }).waitFor()
})
