import { journey } from './stage.ts'

journey(
  'An exercise of the library is found, explained and added, and explained again without a network',
  async (stage) => {
    const { page, open, see, press, write, offline } = stage
    await open('/workout')
    await press('Add an exercise')
    await write('Search, or type your own', 'preacher curl')
    await see('Zottman Preacher Curl')
    await press('How to do Zottman Preacher Curl')
    await see('Move to the second one and breathe out, without haste.')
    await press('Add to workout')
    await see('First time logging this')

    await offline()
    await page.reload()
    await press('How to do Zottman Preacher Curl')
    await see('Move to the second one and breathe out, without haste.')
  },
)
