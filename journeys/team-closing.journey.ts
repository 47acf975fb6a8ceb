import { untilKept } from './phone-store.ts'
import { journey } from './stage.ts'

journey('A team goal is let go, picked up again and handed on', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const id = crypto.randomUUID()
  await person.client.from('team_visions').insert({ id, owner_id: person.id, title: 'Swim to the raft' })
  const { data: code } = await person.client.rpc('new_team_invite_code', { _vision_id: id })
  const bo = await stage.another('Bo')
  await bo.person.client.rpc('join_team_vision_by_code', { _code: code ?? '' })

  await open(`/team/${id}`)
  await press('Add why this team goal matters')
  await write('One line on why this team goal matters', 'For the sea')
  // A co-lead was quicker.
  await person.client.from('team_visions').update({ why: 'For the lake' }).eq('id', id)
  await press('Save')
  await see('Since you began here, this was saved by somebody else:')
  await see('For the lake')
  await press('Keep mine')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await press('Change why it matters')
  await press('Cancel')
  await see('For the sea')
  await press('Fri')
  await see(/^Asked every Friday at 5 pm/)

  await press('Let it go')
  const sheet = page.getByRole('dialog')
  await write('What it gave you', 'I like the water now.')
  await offline()
  await sheet.getByRole('button', { name: 'Let it go' }).click()
  await see('Not saved. Check your connection and try again.')
  await online()
  await sheet.getByRole('button', { name: 'Let it go' }).click()
  await see(/^Let go on /)
  await see('I like the water now.')
  await page.keyboard.press('Escape')
  await bo.open(`/team/${id}`)
  await bo.see('I like the water now.')
  await press('Pick it back up')
  await see('Mark team goal complete')

  await press('Hand on and leave')
  await sheet.getByRole('radio', { name: /^Bo\./ }).click()
  await sheet.getByRole('button', { name: 'Hand on and leave' }).click()
  await sheet.waitFor({ state: 'hidden' })
  await bo.page.reload()
  await bo.see('Delete team goal')
  await bo.see('For the sea')
})

journey('What an owner was writing stays to be read where a goal is completed meanwhile', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = crypto.randomUUID()
  await person.client.from('team_visions').insert({ id, owner_id: person.id, title: 'Row to the island' })
  await open(`/team/${id}`)
  await press('Let it go')
  await write('What it gave you', 'Strong arms.')
  await person.client.from('team_visions').update({ completed_at: new Date().toISOString() }).eq('id', id)
  await page.getByRole('dialog').getByRole('button', { name: 'Let it go' }).click()
  await see(/^Team goal complete/)
  await see('Strong arms.')
})

journey('On the first of a month a team goal is asked about', async ({ page, person, open, see, press, write }) => {
  const goals = ['Swim to the raft', 'Read the long ones'].map((title) => ({
    id: crypto.randomUUID(),
    owner_id: person.id,
    title,
  }))
  for (const goal of goals) await person.client.from('team_visions').insert(goal)
  const now = new Date()
  await page.clock.setSystemTime(new Date(now.getFullYear(), now.getMonth() + 1, 1, 12))
  await open('/plans')
  await see('Still true? Swim to the raft')
  await press('Not now: Read the long ones')
  await press('Changed')
  await write('A line about it, if you want. Only you see this.', 'The lake, not the sea')
  await untilKept(page, 'The lake, not the sea')
  await page.reload()
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await see('Saved: changed. The lake, not the sea')
  await page.reload()
  await see('Saved: changed. The lake, not the sea')
  if (await page.getByText('Still true? Read the long ones').isVisible())
    throw new Error('It was put off, and asks again')
})
