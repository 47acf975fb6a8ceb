import { deepEqual } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'

/** An open goal with one task. */
async function makeTask({ client }: Stage['person'], task: string) {
  const [goal, id] = [crypto.randomUUID(), crypto.randomUUID()]
  await client.from('team_visions').insert({ id: goal, title: 'Learn to swim', is_public: true, category: 'friends' })
  await client.from('team_tasks').insert({ id, vision_id: goal, title: task })
  return { goal, id }
}

journey('Two people work on one task of their team goal', async (stage) => {
  const { page, person, open, see, press, write, offline, online } = stage
  const { goal, id } = await makeTask(person, 'Book the pool')
  const bo = await stage.another('Bo')
  await bo.open(`/team/task/${id}`)
  // Whoever isn't in the goal reads.
  await bo.see('No description yet.')
  if (await bo.page.getByRole('button', { name: 'Mark done' }).count()) throw new Error('A visitor may finish tasks')
  await bo.person.client.from('team_members').insert({ vision_id: goal, user_id: bo.person.id })

  await open(`/team/task/${id}`)
  await press('Take this')
  await see('1 person')
  await press('Add to my week')
  await see("In this week's steps")
  await write('Description', 'Lane 4, after seven')
  await write('Task title', 'Book the big pool')
  // What isn't saved is there again, and nobody's words are lost.
  await untilKept(page, 'Book the big pool')
  await open(`/team/task/${id}`)
  await see('Undo changes')
  await bo.person.client.from('team_tasks').update({ title: 'Book a pool by the lake' }).eq('id', id)
  await press('Save')
  await see('Book a pool by the lake')
  await press('Keep mine')
  await press('Save')
  await page.getByText('Undo changes').waitFor({ state: 'detached' })
  const { data } = await person.client.from('team_tasks').select('title, description').eq('id', id).single()
  if (data?.title !== 'Book the big pool' || data.description !== 'Lane 4, after seven') {
    throw new Error(`Other words were saved: ${JSON.stringify(data)}`)
  }

  await write('Due date, as year, month and day', '2090-02-14')
  await write('Add a subtask', 'Ask at the desk')
  await see(/14 Feb 2090/)
  await page.keyboard.press('Enter')
  await page.getByRole('checkbox', { name: 'Ask at the desk' }).click()
  await see('1 of 1')
  await write('New comment', 'Half past seven?')
  await press('Post')
  await press('Change your comment')
  await write('Your comment', 'Half past eight?')
  // One's other phone was quicker.
  await person.client.from('team_task_comments').update({ content: 'Eight?' }).eq('task_id', id)
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await see('Since you began here, this was saved on another phone:')
  await press('Keep mine')
  await page.getByRole('button', { name: 'Save', exact: true }).click()
  await page.getByRole('textbox', { name: 'Your comment' }).waitFor({ state: 'detached' })
  await see(/, edited$/)

  await offline()
  await press('Mark done')
  await see("Couldn't save that. Check your connection and try again.")
  await online()
  // The steps of the week come after the task was finished.
  const steps = await holdAnswer(stage, /rest\/v1\/week_steps/)
  await open(`/team/task/${id}`)
  await press('Mark done')
  await see(/Finished by you/)
  await steps()
  await page.getByRole('button', { name: 'Tick your step too' }).click()
  await page.getByText('Tick your step too?').waitFor({ state: 'detached' })

  await bo.open(`/team/task/${id}`)
  await bo.see('Half past eight?')
  await bo.see(/Finished by /)
  await bo.write('New comment', 'Lane 4 has the slide')
  await untilKept(bo.page, 'Lane 4 has the slide')
  await person.client.from('team_members').delete().match({ vision_id: goal, user_id: bo.person.id })
  await bo.press('In progress')
  // The buttons go, and what became of the press stays.
  await bo.page.getByRole('button', { name: 'In progress' }).waitFor({ state: 'detached' })
  await bo.see("That isn't here any more, or is no longer yours to change.")
  // The page was opened while Bo was there.
  const giveToBo = page.getByRole('checkbox', { name: 'Give this task to Bo' })
  await giveToBo.click()
  await giveToBo.waitFor({ state: 'detached' })

  await press('Delete task')
  await page.getByRole('dialog').getByRole('button', { name: 'Delete', exact: true }).click()
  await page.getByRole('dialog').waitFor({ state: 'detached' })
  await bo.open(`/team/task/${id}`)
  await bo.see("This task isn't here any more")
  // What Bo was writing about it can still be copied.
  await bo.see('Lane 4 has the slide')
})

journey(
  'What is answered late about a task shows on the page that is open by then, and ends no other words',
  async (stage) => {
    const { page, person, open, see, press } = stage
    const { goal, id } = await makeTask(person, 'Book the pool')
    await person.client
      .from('team_task_comments')
      .insert(['Eight?', 'Nine?'].map((content) => ({ task_id: id, content })))
    await open(`/team/${goal}`)
    await see('0 of 1 tasks done')
    await press(/^Book the pool\. /)
    const editing = page.getByRole('textbox', { name: 'Your comment' })
    await page.getByRole('button', { name: 'Change your comment' }).first().click()
    await editing.fill('Half past eight?')
    const saved = await holdAnswer(stage, /rest\/v1\/team_task_comments/)
    await page.getByRole('button', { name: 'Save', exact: true }).click()
    await page.getByRole('button', { name: 'Change your comment' }).first().click()
    await editing.fill('Half past nine?')
    await saved()
    deepEqual(await editing.inputValue(), 'Half past nine?')

    const letGo = await holdRequests(stage, /rest\/v1\/team_tasks/)
    await press('Mark done')
    await page.goBack()
    await atRest(page)
    letGo()
    await see('1 of 1 tasks done')
  },
)

journey('Steps that are ticked one after another on a slow line are all done', async (stage) => {
  const { page, person, open, see } = stage
  const { goal, id } = await makeTask(person, 'Pack')
  const titles = ['Towel', 'Goggles', 'Shoes']
  await person.client.from('team_tasks').insert(titles.map((title) => ({ vision_id: goal, parent_task_id: id, title })))
  await open(`/team/task/${id}`)
  await page.getByRole('checkbox', { name: 'Shoes' }).waitFor()
  const letGo = await holdRequests(stage, /rest\/v1\/team_tasks/)
  for (const name of titles) await page.getByRole('checkbox', { name }).click()
  await see('3 of 3')
  // So are the task's own fields, pressed one after another.
  await page.getByRole('button', { name: 'In progress' }).click()
  await page.getByRole('button', { name: 'High' }).click()
  letGo()
  const tasks = () => person.client.from('team_tasks').select('status, priority')
  await until(
    async () => (await tasks().eq('parent_task_id', id)).data ?? [],
    (steps) => steps.length === 3 && steps.every(({ status }) => status === 'done'),
  )
  await until(
    async () => (await tasks().eq('id', id).single()).data,
    (task) => task?.status === 'in_progress' && task.priority === 'high',
  )
  await page.reload()
  await see('3 of 3')

  // And so are those that are deleted one after another gone.
  const remove = await holdRequests(stage, /rest\/v1\/team_tasks/)
  for (const name of ['Towel', 'Goggles']) {
    await page.getByRole('button', { name: `Delete ${name}` }).click()
    await page.getByRole('button', { name: `Delete ${name}` }).click()
  }
  remove()
  await see('1 of 1')
})

journey(
  'Whoever has left an open team goal takes back what they said there, and reads it on their day',
  async (stage) => {
    const { page, person, open, see, press } = stage
    const { goal, id: task } = await makeTask((await stage.another('Bea')).person, 'Scrape the hull')
    await person.client.from('team_members').insert({ vision_id: goal, user_id: person.id })
    await person.client.from('team_tasks').update({ status: 'done' }).eq('id', task)
    await person.client.from('team_task_comments').insert({ task_id: task, content: 'My arms!' })
    await open(`/team/${goal}`)
    await press('Leave team goal')
    await press(/^Leave$/)
    await open('/day')
    await see('Finished Scrape the hull')
    await press('Commented on Scrape the hull')
    await see('My arms!')
    deepEqual(await page.getByRole('button', { name: 'Change your comment' }).count(), 0)
    await press('Delete your comment')
    await press(/^Delete$/)
    await page.getByText('My arms!').filter({ visible: true }).waitFor({ state: 'detached' })
  },
)

journey('Whoever has left a private team goal takes back what they said there', async (stage) => {
  const { page, person, open, see, press } = stage
  const bea = await stage.another('Bea')
  const { goal, id: task } = await makeTask(bea.person, 'Scrape the hull')
  await person.client.from('team_members').insert({ vision_id: goal, user_id: person.id })
  await person.client.from('team_task_comments').insert({ task_id: task, content: 'My arms!' })
  await bea.person.client.from('team_visions').update({ is_public: false }).eq('id', goal)
  await person.client.from('team_members').delete().match({ vision_id: goal, user_id: person.id })
  await open('/day')
  await press('Commented on Scrape the hull')
  await see("You aren't in this team goal any more")
  await see('My arms!')
  await press('Delete your comment')
  await press(/^Delete$/)
  await page.getByText('My arms!').filter({ visible: true }).waitFor({ state: 'detached' })
  const left = await bea.person.client.from('team_task_comments').select('id').eq('task_id', task)
  deepEqual(left.data, [])
})

journey('Whoever leaves a task while it is saved, and comes back, finds their last press there', async (stage) => {
  const { page, person, open, press } = stage
  const { goal, id } = await makeTask(person, 'Book the pool')
  await person.client.from('team_tasks').insert({ vision_id: goal, parent_task_id: id, title: 'Ask at the desk' })
  const openTask = () =>
    page
      .getByRole('button', { name: /^Book the pool/ })
      .filter({ visible: true })
      .click()
  const priority = (name: string) => page.getByRole('button', { name, pressed: true }).waitFor()
  const ticked = page.getByRole('checkbox', { name: 'Ask at the desk', checked: true })
  await open(`/team/${goal}`)
  await openTask()
  await priority('Medium')
  const release = await holdRequests(stage, /rest\/v1\/team_tasks\?id=/)
  await press('High')
  await press('Urgent')
  await page.getByRole('checkbox', { name: 'Ask at the desk' }).click()
  await page.goBack()
  await openTask()
  await priority('Urgent')
  await ticked.waitFor()
  await press('Low')
  release()
  const stored = async () => {
    const { data } = await person.client
      .from('team_tasks')
      .select('priority, status')
      .eq('vision_id', goal)
      .order('title')
    return JSON.stringify(data?.map(({ priority, status }) => [priority, status]))
  }
  await until(stored, (now) => now === '[["medium","done"],["low","not_started"]]')
  await atRest(page)
  deepEqual(await stored(), '[["medium","done"],["low","not_started"]]')
  await priority('Low')
  await ticked.waitFor()
})

journey('A task that is being added to the week from the board is on its way on its own page, too', async (stage) => {
  const { page, person, open, press, see } = stage
  const { goal, id } = await makeTask(person, 'Book the pool')
  await person.client.from('team_task_assignees').insert({ task_id: id, user_id: person.id })
  await open(`/team/${goal}`)
  const release = await holdRequests(stage, /rest\/v1\/week_steps\?columns/)
  await press("Add Book the pool to this week's steps")
  await page
    .getByRole('button', { name: /^Book the pool/ })
    .filter({ visible: true })
    .click()
  await page.getByRole('button', { name: 'Add to my week', disabled: true }).waitFor()
  release()
  await see("In this week's steps")
  await atRest(page)
  deepEqual((await person.client.from('week_steps').select('body')).data, [{ body: 'Book the pool' }])
})

journey('A full week says so of a task only until a step is let go', async (stage) => {
  const { page, person, open, press, see } = stage
  const { goal, id } = await makeTask(person, 'Book the pool')
  await person.client.from('team_task_assignees').insert({ task_id: id, user_id: person.id })
  const monday = new Date()
  monday.setDate(monday.getDate() - ((monday.getDay() + 6) % 7))
  const week_start = monday.toLocaleDateString('sv')
  const step = { user_id: person.id, vision_id: goal, week_start, created_on: week_start }
  const bodies = ['Find the goggles', 'Ask Bo', 'Buy a cap']
  await person.client.from('week_steps').insert(bodies.map((body, sort_order) => ({ ...step, body, sort_order })))
  await open(`/team/${goal}`)
  await press("Add Book the pool to this week's steps")
  const isFull = page.getByText(/^This team goal already has three steps this week/).filter({ visible: true })
  await isFull.waitFor()
  await press('Change this week')
  await page.getByRole('button', { name: 'Let this one go' }).first().click()
  await press('Save the week')
  await isFull.waitFor({ state: 'detached' })
  await press("Add Book the pool to this week's steps")
  await see('In my week')
})
