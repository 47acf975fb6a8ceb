import { hold } from './finger.ts'
import { journey } from './stage.ts'

journey('The menu leads on, remembers what is held, and shows who somebody is now', async (stage) => {
  const { open, see, press, page, person } = stage
  await open('/')
  await press('Open menu')
  await see('Write today to start')
  await hold(page.getByRole('button', { name: /^Habits, / }), 'Pinned to the top')
  await press(/^Habits, /)
  await see('No habits yet')

  await person.client.from('users').update({ display_name: 'Noor of the hill' }).eq('id', person.id)
  const date = await page.evaluate(() => new Date().toLocaleDateString('sv'))
  await person.client.from('journal_entries').insert({ user_id: person.id, date, content: '<p>Rain</p>' })
  await page.goBack()
  await see('Rain')
  await press('Open menu')
  await see('Written today')
  const name = page.getByText('Noor of the hill', { exact: true })
  await name.waitFor()
  await see('Pinned')
  await page.keyboard.press('Escape')
  await name.waitFor({ state: 'hidden' })
})

journey('What lies over one tab lies over no other that a link opens', async ({ open, see, press, page }) => {
  const follow = (path: string) =>
    page.evaluate((to) => {
      history.pushState(null, '', to)
      dispatchEvent(new PopStateEvent('popstate'))
    }, path)
  for (const [presses, title] of [
    [['Log something'], 'What do you want to note?'],
    [['Open menu', /^Get help now/], "You're not alone"],
  ] as const) {
    await open('/')
    for (const name of presses) await press(name)
    await see(title)
    await follow('/journal')
    await see('Your days, in order.')
    await page.getByText(title).waitFor({ state: 'hidden' })
  }
})
