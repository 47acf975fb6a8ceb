import assert from 'node:assert/strict'
import { back } from './back.ts'
import { holdAnswer } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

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
  // The first step back is one within the new plan.
  await back(stage)
  await see(/^Mindful month/)
  await page.goBack()
  await made()
  assert.equal(pathOf(stage), '/plans')
  await see('Mindful month')
})
