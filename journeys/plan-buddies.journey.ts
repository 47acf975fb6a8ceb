import { back } from './back.ts'
import { holdRequests } from './hold-answer.ts'
import { journey, type Stage } from './stage.ts'

const today = () => new Date().toISOString().slice(0, 10)

/** Ann's plan of four days, and a circle in which Ben is as well. */
async function planAndCircle(ann: Stage, more: object = {}) {
  const ben = await ann.another('Ben')
  const { client } = ann.person
  const { data: circle } = await client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await ben.person.client.rpc('join_circle', { code: circle?.join_code })
  const id = crypto.randomUUID()
  const tasks = [1, 2, 3, 4].map((day) => ({ day_number: day, task_text: `Walk ${day}` }))
  await client.rpc('create_plan', {
    _plan: { id, title: 'Outside', duration_days: 4, start_date: today(), ...more },
    _tasks: tasks,
  })
  return { ben, id, path: `/plan/${id}` }
}

const inDialog = (stage: Stage, button: string) =>
  stage.page.locator('dialog').getByRole('button', { name: button, exact: true }).click()

journey(
  'A plan is offered to a circle; who joins it ticks, changes no word, and takes their habit along',
  async (ann) => {
    const { ben, id, path } = await planAndCircle(ann)
    await ann.open(path)
    await ann.see('Do this with a circle')
    await ann.press('Choose')
    await ann.press('Crew')
    await ann.see('Shared with Crew')

    await ben.open('/plans')
    await ben.see('From your circles')
    await ben.press('Join this plan')
    await ben.see('0 of 4 tasks done')
    await ben.page.getByRole('checkbox', { name: 'Walk 1' }).first().click()
    await ben.see('1 of 4 tasks done')
    const { client, id: user_id } = ben.person
    const words = await client.from('plan_tasks').update({ task_text: 'Sit' }).eq('plan_id', id).select('id')
    const title = await client.from('plans').update({ if_then: 'Never' }).eq('id', id).select('id')
    if (!words.error || title.data?.length !== 0) throw new Error('A member has changed the words of a plan')

    const { data: habit } = await client.from('habits').insert({ name: 'Stretch', plan_id: id }).select('id').single()
    await ben.press('Leave this plan')
    await inDialog(ben, 'Leave')
    await ben.see('From your circles')
    const renamed = await client
      .from('habits')
      .upsert({ id: habit?.id, user_id, name: 'Bend', plan_id: id })
      .select('name')
    if (renamed.data?.[0]?.name !== 'Bend') throw new Error('Whoever has left a plan has lost their habit')

    const eve = await ann.another('Eve')
    await eve.open(path)
    await eve.see('Plan not found')
    const seen = await Promise.all(
      ['plans', 'plan_members', 'plan_tasks'].map((table) => eve.person.client.from(table).select()),
    )
    if (seen.some(({ data }) => data?.length !== 0)) throw new Error('A stranger sees a plan')
  },
)

journey('A buddy is asked, looks on at a plan, and steps back', async (ann) => {
  const { ben, path } = await planAndCircle(ann, { if_then: 'When the kettle is on, I will put on my shoes.' })
  await ann.open(path)
  await ann.press('Add a buddy')
  await ann.loseAnswer(/invite_plan_buddy/)
  await ann.press('Ask Ben')
  await ann.see('Asked. Ben will see it on their Plans.')
  await ann.see('Asked, not answered yet')

  const toPlans = async () => {
    await ben.press('Open menu')
    await ben.press(/^Plans/)
  }
  await ben.open('/')
  await toPlans()
  await ben.see(/asked you to be a buddy$/)
  // Whoever leaves and comes back before that has arrived can't say no to it any more.
  const save = await holdRequests(ben, /answer_plan_buddy/)
  await ben.press('Yes, be a buddy on Outside')
  await back(ben)
  await toPlans()
  const no = ben.page.getByRole('button', { name: 'Not this time' })
  await no.and(ben.page.locator(':disabled, [aria-disabled=true]')).waitFor()
  save()
  await ben.press('See Outside')
  await ben.see('0% of the way')
  await ben.see('“When the kettle is on, I will put on my shoes.”')
  await ben.offline()
  await ben.press('Step back')
  await inDialog(ben, 'Step back')
  await ben.see("Couldn't step back just now. Try again.")
  await ben.online()
  await ben.press('Step back')
  await inDialog(ben, 'Step back')
  await ben.page.getByText('Plans you buddy on').waitFor({ state: 'detached' })

  await ann.page.reload()
  await ann.press('Add a buddy')
  await ann.see('Who would notice?')
})

journey('Those who begin a program in the same week meet in a circle', async (ann) => {
  const program = { template_id: 'learning-sprint' }
  const { path } = await planAndCircle(ann, program)
  await ann.open(path)
  await ann.page.getByRole('button', { name: /^(Start|Join)$/ }).click()
  await ann.see(/^Learning sprint, /)
  await ann.page.goBack()
  await ann.see("You are in this week's cohort.")
  await ann.press('Open')
  await ann.see(/^Learning sprint, /)
})
