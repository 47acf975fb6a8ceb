import { deepEqual } from 'node:assert/strict'
import { pressTwice, tickDown } from './next-tap.ts'
import { journey } from './stage.ts'

const dayIn = (days: number) => new Date(Date.now() + days * 86_400_000).toLocaleDateString('sv')

journey('With one thought no other is deleted that comes to its place', async (stage) => {
  const { client } = stage.person
  for (const content of ['One', 'Two', 'Three']) await client.from('thoughts').insert({ content })
  await stage.open('/thoughts')
  await pressTwice(stage, 'Delete this thought: Three')
  deepEqual((await client.from('thoughts').select('content').order('created_at')).data, [
    { content: 'One' },
    { content: 'Two' },
  ])
})

journey('A yes to one plan says nothing to the next one that asks', async (stage) => {
  const { client, id: _buddy } = stage.person
  const { data: circle } = await client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ join_code: string }>()
  for (const title of ['Ann', 'Ben', 'Cleo']) {
    const other = (await stage.another(title)).person.client
    await other.rpc('join_circle', { code: circle?.join_code })
    const id = crypto.randomUUID()
    await other.rpc('create_plan', { _plan: { id, title, duration_days: 9, start_date: dayIn(0) } })
    await other.rpc('invite_plan_buddy', { _plan: id, _buddy })
  }
  await stage.open('/plans')
  await pressTwice(stage, /^Yes, be a buddy/)
  const { data } = await client.rpc('my_buddy_plans').select('title, status')
  deepEqual(data, [
    { title: 'Ben', status: 'pending' },
    { title: 'Cleo', status: 'pending' },
    { title: 'Ann', status: 'accepted' },
  ])
})

journey('A thing that is moved to another status gives its place to no other, nor do the statuses', async (stage) => {
  const { client } = stage.person
  for (const title of ['Kim', 'Emma', 'Sula']) {
    await client.from('library_items').insert({ niche: 'books', title, status: 'planned' })
  }
  await stage.open('/library?shelf=books')
  await stage.press(/^Planned ?3/)
  await pressTwice(stage, 'Done', stage.page.getByRole('group', { name: 'Move Sula' }))
  const { data } = await client.from('library_items').select('title, status').order('created_at')
  deepEqual(data, [
    { title: 'Kim', status: 'planned' },
    { title: 'Emma', status: 'planned' },
    { title: 'Sula', status: 'done' },
  ])
})

journey("A team's tasks of one name keep their places while they are ticked", async (stage) => {
  const { client, id: user_id } = stage.person
  const vision_id = crypto.randomUUID()
  await client.from('team_visions').insert({ id: vision_id, title: 'Swim' })
  for (const _ of [1, 2, 3]) {
    const id = crypto.randomUUID()
    await client.from('team_tasks').insert({ id, vision_id, title: 'Write the note', due_date: dayIn(0) })
    await client.from('team_task_assignees').insert({ task_id: id, user_id })
  }
  await stage.open('/teams')
  await tickDown(stage, /^Write the note$/, 3)
  const { data } = await client.from('team_tasks').select('title').eq('status', 'done')
  deepEqual(data, Array(3).fill({ title: 'Write the note' }))
})
