import { journey } from './stage.ts'

journey(
  'What was done stands on the day and in what today has collected',
  async ({ open, see, press, page, person }) => {
    await person.client.from('habits').insert({ name: 'Read' })
    await open('/')
    await page.getByRole('checkbox', { name: /Read/ }).click()
    await see('Kept Read')
    // What was taken back goes, and comes again.
    await page.getByRole('checkbox', { name: /Read/ }).click()
    await page.getByText('Kept Read').waitFor({ state: 'detached' })
    await page.getByRole('checkbox', { name: /Read/ }).click()
    await see('Kept Read')
    await press('Add to today')
    await press(/^Walk$/)
    await press('30 min')
    await see('Saved to today: walk, 30 min.')
    await page.keyboard.press('Escape')
    await see('a walk')
    await press('See the whole day')
    await see('Through the day')
    await see('Walked for 30 min')
  },
)
