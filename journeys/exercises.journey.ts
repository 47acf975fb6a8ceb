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

journey(
  'With the list of exercises out of reach a search says so, and takes it in as soon as it comes',
  async (stage) => {
    const { page, context, open, see, press, write } = stage
    const list = '**/exercise-data/dist/**'
    await context.route(list, (route) => route.abort('internetdisconnected'))
    await open('/workout')
    await press('Add an exercise')
    await write('Search, or type your own', 'zottman')
    await see('The whole list of exercises comes as soon as you are online.')
    await context.unroute(list)
    await see('Zottman Preacher Curl')
    await page.getByText('The whole list of exercises').waitFor({ state: 'detached' })
  },
)
