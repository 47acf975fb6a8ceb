import { equal } from 'node:assert/strict'
import { atRest, settled } from '../scripts/tools/phone.ts'
import { journey } from './stage.ts'

journey(
  'What was done stands on the day and in what today has collected',
  async ({ open, see, press, page, person }) => {
    await person.client.from('habits').insert({ name: 'Read' })
    const habit = (done: boolean) => page.getByRole('checkbox', { name: /Read/, checked: done })
    const comeBack = async () => {
      await page.getByRole('tab', { name: 'Journal' }).click()
      await page.getByRole('tab', { name: 'Today' }).click()
    }
    await open('/')
    await settled(page)
    await habit(false).click()
    await habit(true).waitFor()
    const place = await habit(true).boundingBox()
    // Nothing that is being ticked moves from under the finger: the day's new line comes with the next visit.
    await atRest(page)
    equal((await habit(true).boundingBox())?.y, place?.y)
    await comeBack()
    await see('Kept Read')
    // What was taken back goes, and comes again.
    await habit(true).click()
    await habit(false).waitFor()
    await comeBack()
    await page.getByText('Kept Read').waitFor({ state: 'detached' })
    await habit(false).click()
    await habit(true).waitFor()
    await comeBack()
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
