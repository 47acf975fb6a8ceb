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

journey('A piece that is deleted late leads nobody out of the next one', async (stage) => {
  const { page, person, open, see, press } = stage
  const row = (title: string) => ({ kind: 'poem', title, body: `${title} fell.`, local_date: '2026-03-01' })
  await person.client.from('writing_pieces').insert([row('Snow'), row('Rain')])
  await open('/writing')
  await press(/^Snow/)
  await see('Snow fell.')
  const deleted = await holdAnswer(stage, /writing_pieces\?.*updated_at=eq/)
  await press('Delete')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete' }).click()
  await press('Back')
  await press(/^Rain/)
  await see('Rain fell.')
  await deleted()
  assert.equal(pathOf(stage), '/write')
})
