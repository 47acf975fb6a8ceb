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
