import { atRest } from '../scripts/tools/phone.ts'
import { built } from './built.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('A screen whose code does not come leaves the others as they are, and comes later', async (stage) => {
  const { page, context, open, see } = stage
  const tab = (name: string) => page.getByRole('tab', { name }).click()
  await open('/')
  await see("Today's page")
  await context.setOffline(true)
  await tab('Journal')
  await see("Couldn't load this")
  await tab('Today')
  await see("Today's page")
  await context.setOffline(false)
  await tab('Journal')
  // Today may have one of its own.
  await page.getByRole('button', { name: 'Try again' }).last().click()
  await page.getByRole('heading', { name: 'Journal' }).first().waitFor()
})

journey('A page written offline goes out from a tab that was open while the app was updated', async (stage) => {
  if (!built.offlineWrites) return
  const { page, context, person, open, see, press, write, offline, online } = stage
  await open('/')
  await press(/^Write today$/)
  await page.getByLabel('Your page').waitFor()
  await atRest(page)
  // The server has other code now, under other names.
  await context.route(/_expo\/static\/js/, (route) => route.fulfill({ status: 404 }))
  await offline()
  await write('Your page', 'Snow up to the window')
  await press('Save')
  await see("Saved on this phone. 1 change will sync when you're back online.")
  await online()
  await press('Sync now')
  const stored = async () =>
    (await person.client.from('journal_entries').select('content').eq('user_id', person.id)).data
  await until(stored, (pages) => pages?.length === 1)
})

journey('A tool of a chat that the server has no more since an update opens in the new app', async (stage) => {
  const { page, person, open, press, write } = stage
  const { data: circle } = await person.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  await open(`/chat/${circle?.id}?kind=circle&title=Crew`)
  await write('Message #general…', 'Half a sentence')
  await atRest(page)
  await page.route(/polls-panel/, (route) => route.fulfill({ status: 404 }), { times: 1 })
  const newer = `<script src="/entry-${'0'.repeat(32)}.js"></script>`
  await page.route(
    ({ pathname }) => pathname === '/',
    (route) => route.fulfill({ body: newer }),
    { times: 1 },
  )
  const tool = async () => {
    await press('Photo, file, poll and more')
    await press(/^Poll$/)
  }
  await Promise.all([page.waitForEvent('load'), tool()])
  await page.getByText('Half a sentence').waitFor()
  await tool()
  await page
    .getByPlaceholder(/question/i)
    .or(page.getByLabel(/question/i))
    .first()
    .waitFor()
})
