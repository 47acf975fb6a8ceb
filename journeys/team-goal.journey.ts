import { equal } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdAnswer, holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { untilKept } from './phone-store.ts'
import { journey, type Stage } from './stage.ts'
import { tapAt } from './tap-at.ts'

async function makeGoal({ person: { client, id: owner_id } }: Stage, title: string, tasks: number, more: object = {}) {
  const id = crypto.randomUUID()
  await client.from('team_visions').insert({ id, owner_id, title, ...more })
  const rows = Array.from({ length: tasks }, (_, at) => ({
    vision_id: id,
    title: `Length ${at + 1}`,
    sort_order: at + 1,
  }))
  await client.from('team_tasks').insert(rows)
  return id
}

journey('A team goal moves, its quarters are celebrated, and it ends for everyone', async (stage) => {
  const { page, open, see, press } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 4, { is_public: true })
  const bo = await stage.another('Bo')
  await bo.open(`/team/${id}`)
  await bo.see('Only the people in this team goal can see who is in it.')
  await bo.press('Join')
  await bo.see('Members')
  await bo.see('2 members')

  await open(`/team/${id}`)
  await see('0 of 4 tasks done')
  await press('Move Length 1 to another column')
  await press('Move to Done')
  await see('1 of 4 tasks done')
  await see('A quarter of the way')
  await page.keyboard.press('Escape')

  await press('Mark team goal complete')
  await press('Mark complete')
  await see('Team goal complete. Nice work.')
  await bo.press('Leave team goal')
  await bo.page.getByRole('dialog').getByRole('button', { name: 'Leave', exact: true }).click()
  await bo.page.getByText('Leave this team goal?').waitFor({ state: 'hidden' })
  await page.reload()
  await see('1 member')
})

journey('The steps of a week are asked about one by one, and end with their team goal', async (stage) => {
  const { page, open, see, press } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 9)
  await open(`/team/${id}`)
  const tasks = ['Length 1', 'Length 2']
  for (const task of tasks) {
    await press(`Take ${task}, it becomes yours`)
    await press(`Add ${task} to this week's steps`)
  }
  // Ticked and taken back, each may take its task along.
  for (const answer of ['Yes, move it to Done', 'Yes, open it again']) {
    for (const task of tasks) await page.getByRole('checkbox', { name: task }).click()
    const yes = page.getByRole('button', { name: answer })
    await yes.nth(1).click()
    await yes.nth(1).waitFor({ state: 'detached' })
    await yes.click()
    await yes.waitFor({ state: 'detached' })
  }
  for (const task of tasks) {
    await press(`Move ${task} to another column`)
    await press('Move to Done')
  }
  await see("Length 1 is one of this week's steps. Tick your step too?")
  const no = page.getByRole('button', { name: 'Not now, leave the step open' })
  await tapAt(no, 50_000)
  await see("Length 2 is one of this week's steps. Tick your step too?")
  // The end of a double tap is no answer to it.
  await tapAt(no, 50_200)
  await page.getByRole('button', { name: 'Tick your step too' }).click()

  await press('Mark team goal complete')
  await press('Mark complete')
  await see('Team goal complete. Nice work.')
  await open('/plans')
  await see(/^Done · toward/)
  equal(await page.getByRole('checkbox', { name: 'Length 1' }).count(), 0)
  // Nobody takes back by mistake what would be gone then.
  await open('/')
  await see('Done. That counts.')
  equal(await page.getByRole('checkbox', { name: 'Length 2' }).count(), 0)
})

journey('On a slow line each task goes to the column in which it was entered', async (stage) => {
  const { page, person, open, press, write } = stage
  const vision_id = await makeGoal(stage, 'Swim to the raft', 1)
  await open(`/team/${vision_id}`)
  const letGo = await holdRequests(stage, /rest\/v1\/team_tasks/)
  await press('Add a task to To do')
  await write('Task title', 'Buy goggles')
  await page.keyboard.press('Enter')
  await page.getByRole('tab', { name: /In progress/ }).click()
  await press('Add a task to In progress')
  await write('Task title', 'Ask Ben')
  await page.keyboard.press('Enter')
  letGo()
  const added = async () =>
    (await person.client.from('team_tasks').select('title, status').match({ vision_id }).neq('title', 'Length 1')).data
  const rows = await until(added, (tasks) => tasks?.length === 2)
  const columns = rows?.map(({ title, status }) => `${title}: ${status}`).sort()
  if (`${columns}` !== 'Ask Ben: in_progress,Buy goggles: not_started') throw new Error(`Added: ${columns}`)
})

journey(
  'On a slow line the last press counts, and a task’s page hears of what was pressed on the board',
  async (stage) => {
    const { page, person, open, see, press } = stage
    const id = await makeGoal(stage, 'Swim to the raft', 2)
    const { data: code } = await person.client.rpc('new_team_invite_code', { _vision_id: id })
    const bo = await stage.another('Bo')
    await bo.person.client.rpc('join_team_vision_by_code', { _code: code ?? '' })
    await open(`/team/${id}`)
    await see('The weekly question')
    await atRest(page)
    const save = await holdRequests(stage, /rest\/v1\/team_visions/)
    await press('Mon')
    await press('Tue')
    await see(/^Asked every Tuesday/)
    save()
    await atRest(page)
    await see(/^Asked every Tuesday/)
    equal((await person.client.from('team_visions').select('ask_weekday').eq('id', id).single()).data?.ask_weekday, 2)

    // The code that still stands there opens nothing by then.
    const change = await holdAnswer(stage, /rpc\/new_team_invite_code/)
    await press(/^New code$/)
    equal(await page.getByRole('button', { name: 'Share', exact: true }).isDisabled(), true)
    await change()

    const take = await holdRequests(stage, /rest\/v1\/team_task_assignees/)
    await press('Take Length 1, it becomes yours')
    await press(/^Length 1\. /)
    await see('Nobody yet')
    take()
    await see('1 person')

    // What failed of one task is said of that one.
    await page.route(/rest\/v1\/week_steps/, (route) =>
      route.request().method() === 'GET' ? route.fallback() : route.fulfill({ status: 400, json: { message: 'no' } }),
    )
    await press('Add to my week')
    await see(/^Couldn't add that to your week/)
    await back(stage)
    await press(/^Length 2\. /)
    await see('Nobody yet')
    equal(
      await page
        .getByText(/^Couldn't add that to your week/)
        .filter({ visible: true })
        .count(),
      0,
    )
  },
)

journey('Milestones that the owner’s plans have reached are reached for everybody', async (stage) => {
  const { person, open, another } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 1)
  const { data: code } = await person.client.rpc('new_team_invite_code', { _vision_id: id })
  const bo = await another('Bo')
  await bo.person.client.rpc('join_team_vision_by_code', { _code: code ?? '' })
  const today = new Date().toLocaleDateString('sv')
  const plan = { id: crypto.randomUUID(), title: 'Crawl', duration_days: 7, start_date: today, vision_id: id }
  await person.client.rpc('create_plan', { _plan: plan, _tasks: [{ day_number: 1, task_text: 'Book a course' }] })
  await person.client.from('plan_tasks').update({ is_done: true }).eq('plan_id', plan.id)

  const half = (state: string) => bo.page.getByLabel(`The halfway mark, 50%, ${state}`, { exact: true }).waitFor()
  await bo.open(`/team/${id}`)
  await half('not reached yet')
  await open(`/team/${id}`)
  await stage.page.getByLabel('The halfway mark, 50%, reached', { exact: true }).waitFor()
  await atRest(stage.page)
  await bo.page.reload()
  await half('reached')
})

journey('A goal that the phone still knows as it was yesterday reaches no milestone', async (stage) => {
  const { page, person, open } = stage
  const { client } = person
  const vision_id = await makeGoal(stage, 'Swim to the raft', 2)
  await client.from('team_tasks').update({ status: 'done' }).match({ vision_id, title: 'Length 1' })
  const today = new Date().toLocaleDateString('sv')
  const plan = { id: crypto.randomUUID(), title: 'Crawl', duration_days: 7, start_date: today, vision_id }
  await client.rpc('create_plan', { _plan: plan, _tasks: [{ day_number: 1, task_text: 'Book a course' }] })
  await open(`/team/${vision_id}`)
  await atRest(page)

  // With both it is half way. With the old board it would be three quarters.
  await client.from('team_tasks').insert(Array.from({ length: 8 }, (_, at) => ({ vision_id, title: `More ${at}` })))
  await client.from('plan_tasks').update({ is_done: true }).eq('plan_id', plan.id)
  const letGo = await holdRequests(stage, /rest\/v1\/team_visions/)
  await page.reload()
  await page.getByLabel('Three quarters, 75%, reached', { exact: true }).waitFor()
  letGo()
  await atRest(page)
  const { data } = await client.from('team_milestones').select('target_pct, hit_at').eq('vision_id', vision_id)
  const hit = data?.flatMap(({ target_pct, hit_at }) => (hit_at ? target_pct : [])).sort()
  if (`${hit}` !== '25,50') throw new Error(`Reached: ${hit}`)
})

journey('A note that came from elsewhere is shown before another one takes its place', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 1)
  await open(`/team/${id}`)
  await write('A few lines for the people in this team goal', 'Half a th')
  const monday = new Date()
  monday.setDate(monday.getDate() - ((monday.getDay() + 6) % 7))
  const week_of = monday.toLocaleDateString('sv')
  await person.client.from('team_check_ins').insert({ vision_id: id, week_of, content: 'All of the week' })
  await press("Post this week's note")
  await see('All of the week')
  await press('Keep mine')
  await press('Save change')
  await page.getByText('All of the week').waitFor({ state: 'detached' })
  await see('Half a th')
})

journey('Half a change to a private note comes back as a private one', async (stage) => {
  const { page, person, open, see, press, write } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 1)
  const { data: code } = await person.client.rpc('new_team_invite_code', { _vision_id: id })
  const bo = await stage.another('Bo')
  await bo.person.client.rpc('join_team_vision_by_code', { _code: code ?? '' })

  const field = 'A few lines for the people in this team goal'
  await open(`/team/${id}`)
  await write(field, 'I am afraid of the deep end')
  await page.getByRole('checkbox', { name: 'Only me: keep this note to myself' }).click()
  await press("Post this week's note")
  await see('Only you can see this note.')
  await press('Change your note')
  await write(field, 'I am afraid of the deep end, and of the')
  await untilKept(page, 'of the deep end, and of the')
  await page.reload()
  await press('Save change')
  await see('Only you can see this note.')
  await see('I am afraid of the deep end, and of the')

  // Who reads it was changed and left. Later only a word is mended.
  await press('Change your note')
  await page.getByRole('checkbox', { name: 'Only me: keep this note to myself' }).click()
  await untilKept(page, '"onlyMe":{"now":false')
  await page.reload()
  await press('Change your note')
  await write(field, 'I am afraid of the deep end, and of the dark')
  await press('Save change')
  await see('I am afraid of the deep end, and of the dark')
  await see('Only you can see this note.')

  const { data: seen } = await bo.person.client.from('team_check_ins').select('content')
  if (seen?.length !== 0) throw new Error(`A private note was read by another: ${JSON.stringify(seen)}`)
})

journey('A tick that is taken back keeps its row while it is saved', async (stage) => {
  const { page, person, open } = stage
  const id = await makeGoal(stage, 'Swim to the raft', 1)
  const { data } = await person.client.from('team_tasks').select('id').eq('vision_id', id).single()
  await person.client.from('team_task_assignees').insert({ task_id: data?.id ?? '', user_id: person.id })
  await open('/teams')
  const box = page.getByRole('checkbox', { name: 'Length 1' })
  await box.click()
  // The list is loaded anew.
  await atRest(page)
  const letGo = await holdRequests(stage, /rest\/v1\/team_tasks/)
  const saving = page.waitForRequest((request) => request.method() === 'PATCH')
  await box.click()
  await saving
  await page.getByRole('checkbox', { name: 'Length 1', checked: false }).waitFor()
  letGo()
  await atRest(page)
  await page.getByRole('checkbox', { name: 'Length 1', checked: false }).waitFor()
})
