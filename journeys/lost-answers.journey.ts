import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

const SHEETS = [
  {
    path: '/food',
    opens: 'Add food',
    field: 'What did you eat?',
    saves: /^Add$/,
    table: 'food_logs',
    column: 'name',
  },
  {
    path: '/activity',
    opens: 'Log a session',
    field: 'Name it, like push day',
    saves: 'Save to today',
    table: 'activity_sessions',
    column: 'label',
  },
  {
    path: '/library',
    opens: /^Add$/,
    field: 'What is it called',
    saves: 'Add it',
    table: 'library_items',
    column: 'title',
  },
] as const

journey('What is corrected on a sheet is one entry, though the list below it was read meanwhile', async (stage) => {
  const { page, person, open, see, press, write, loseAnswer } = stage
  for (const { path, opens, field, saves, table, column } of SHEETS) {
    const rows = async () => (await person.client.from(table).select(column)).data ?? []
    await open(path)
    await press(opens)
    await write(field, 'Long wlak')
    await loseAnswer(new RegExp(`rest/v1/${table}`))
    await press(saves)
    await until(rows, ({ length }) => length === 1)
    await see(/try again\.$/i)
    // As when the app comes back into view.
    await page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
    await atRest(page)
    await write(field, 'Long walk')
    await press(saves)
    await until(rows, (all) => JSON.stringify(all).includes('walk'))
    deepEqual(await rows(), [{ [column]: 'Long walk' }])
  }
})
