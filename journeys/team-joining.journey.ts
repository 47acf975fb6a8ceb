import { deepEqual, equal } from 'node:assert/strict'
import { atRest } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey } from './stage.ts'

journey('A team goal begins with a first step, and takes in who has its code or is invited', async (stage) => {
  const { page, person, open, see, press, write } = stage
  await stage.loseAnswer(/rest\/v1\/team_visions/)
  await open('/teams')
  await see('No team goals yet.')
  await press('Start a team goal')
  await write('Title', 'Cross the Alps')
  await press('Create team goal')
  await see("Couldn't create the team goal. Check your connection and try again.")
  await write('Description', 'On foot')
  await press('Create team goal')
  await see('A first step for Cross the Alps')
  await write('Your first step', 'Find  the map')
  await write('Why it matters', 'My father walked there')
  await page.route(/rest\/v1\/team_visions/, (route) => route.fulfill({ status: 400, json: { message: 'no' } }), {
    times: 1,
  })
  await press('Add to this week')
  await see(/^Your step is saved\. The why didn't save/)
  await atRest(page)
  await press(/^Later$/)
  // What wasn't saved waits on the goal's page.
  const why = page.getByPlaceholder('One line on why this team goal matters')
  await until(
    () => why.inputValue(),
    (text) => text === 'My father walked there',
  )
  await press(/^Save$/)
  await press('Change why it matters')

  // The goal's page, with a code for others.
  await press('Make a join code')
  await see(/^Anyone with this code can join/)
  const { data: goals } = await person.client
    .from('team_visions')
    .select('id, title, description, is_public')
    .eq('owner_id', person.id)
  const id = goals?.[0]?.id ?? ''
  deepEqual(goals, [{ id, title: 'Cross the Alps', description: 'On foot', is_public: false }])
  const { data: steps } = await person.client.from('week_steps').select('body, vision_id')
  deepEqual(steps, [{ body: 'Find the map', vision_id: id }])
  const code = (await person.client.from('team_codes').select('code').single()).data?.code ?? ''

  const bea = await stage.another('Bea')
  const enterCode = async () => {
    await bea.open('/teams')
    await bea.press('Have a join code?')
    await bea.write('Join code', `${code.slice(0, 3)}-${code.slice(3)}`.toLowerCase())
    await bea.press(/^Join$/)
  }
  const isIn = async () =>
    (await person.client.from('team_members').select('user_id').eq('user_id', bea.person.id)).data?.length === 1
  await enterCode()
  await bea.see('Cross the Alps')
  await until(isIn, (is) => is)

  // The next line about the goal tells who came meanwhile, and the page counts them.
  await press('Add a task to To do')
  await write('Task title', 'Pack')
  await page.keyboard.press('Enter')
  await page.getByLabel(/^Bea joined the team goal/).waitFor()
  await see('2 members')

  // Who was taken out stays out, until they are invited again.
  await open(`/team/${id}`)
  await press('Choices for Bea')
  await press('Take out of this team goal')
  await press(/^Take out$/)
  await until(isIn, (is) => !is)
  // The code ended with that, and nobody gives it on.
  await see('Make a join code')
  await enterCode()
  await bea.see("That code didn't match a running team goal. Check it and try again.")

  const { data: user } = await bea.person.client.from('users').select('username').eq('id', bea.person.id).single()
  await write('Username to invite', `@${user?.username}`)
  await press('Invite Bea')
  await see('Waiting for an answer')
  const toGoals = async () => {
    await bea.press('Open menu')
    await bea.press('Team goals')
  }
  await bea.open('/')
  await toGoals()
  await bea.loseAnswer(/rpc\/accept_team_invite/)
  const answer = await holdRequests(bea, /rpc\/accept_team_invite/)
  await bea.press('Join Cross the Alps')
  // Whoever leaves and comes back finds it being answered.
  await back(bea)
  await toGoals()
  const notNow = bea.page.getByRole('button', { name: 'Not now, for Cross the Alps' }).filter({ visible: true })
  equal(await notNow.isDisabled(), true)
  answer()
  await until(isIn, (is) => is)
  await bea.page.waitForURL((url) => url.pathname === `/team/${id}`)
})
