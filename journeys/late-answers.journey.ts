import assert from 'node:assert/strict'
import { journey, type Stage } from './stage.ts'

/** Holds back the next answer there, and gives what lets it come. */
async function holdAnswer({ page }: Stage, path: RegExp) {
  let release = () => {}
  const held = new Promise<void>((done) => {
    release = done
  })
  const answered = page.waitForResponse(path)
  await page.route(
    path,
    async (route) => {
      const response = await route.fetch()
      await held
      await route.fulfill({ response })
    },
    { times: 1 },
  )
  return async () => {
    release()
    await answered
    // Long enough for whatever it might set off.
    await page.waitForTimeout(700)
  }
}

const pathOf = ({ page }: Stage) => new URL(page.url()).pathname

journey('An answer that comes late leads nobody away from where they are by now', async (stage) => {
  const { page, open, see, press, write, another } = stage
  const bo = await another('Bo')
  await bo.open('/circles')
  await bo.press('Create a circle')
  await bo.write('Name', 'Early swimmers')
  await bo.press('Create and invite')
  await bo.see('Early swimmers')
  const { data: circle } = await bo.person.client.from('circles').select('join_code').single()

  await open('/circles')
  await press('Join code')
  await write('Circle code', circle?.join_code ?? '')
  const joined = await holdAnswer(stage, /rpc\/join_circle/)
  await press('Join circle')
  await press('Journal')
  await joined()
  assert.equal(pathOf(stage), '/journal')
  await page.getByRole('tab', { name: 'Circles' }).click()
  await see('Early swimmers')
  assert.equal(pathOf(stage), '/circles')

  await open('/plans')
  await press('New plan')
  await press(/^Mindful month/)
  const made = await holdAnswer(stage, /rpc\/create_plan/)
  await press('Create plan')
  await page.goBack()
  await made()
  assert.equal(pathOf(stage), '/plans')
  await see('Mindful month')
})
