import { hold } from './hold.ts'
import { journey } from './stage.ts'

journey('The menu leads on, remembers what is held, and shows who somebody is now', async (stage) => {
  const { open, see, press, page, person } = stage
  await open('/')
  await press('Open menu')
  await hold(page.getByRole('button', { name: /^Habits, / }), 'Pinned to the top')
  await press(/^Habits, /)
  await see('No habits yet')

  await person.client.from('users').update({ display_name: 'Noor of the hill' }).eq('id', person.id)
  await page.goBack()
  await press('Open menu')
  const name = page.getByText('Noor of the hill', { exact: true })
  await name.waitFor()
  await see('Pinned')
  await page.keyboard.press('Escape')
  await name.waitFor({ state: 'hidden' })
})
