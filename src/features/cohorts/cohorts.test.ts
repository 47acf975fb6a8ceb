import { backend } from '@/core/data/backend'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson } from '../../../backend/testing'
import { joinCohort, loadLookingForMembers, loadOpenVisions, programName, setLookingForMembers } from './cohorts'

test.each([
  ['75-hard', '75 Hard'],
  ['my_custom--plan', 'My custom plan'],
  ['-_-', 'this program'],
  ['constructor', 'Constructor'],
])('the program %s is called %s', (id, name) => {
  expect(programName(id)).toBe(name)
})

test('who leads a team goal opens it to new people, and nobody else does', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const id = uuidv4()
  const goal = { id, title: 'Sail round the island', is_public: true, owner_id: ann.id }
  expect((await ann.client.from('team_visions').insert(goal)).error).toBeNull()
  await backend.auth.signInWithPassword(bob)
  const refused = 'Only the owner or a co-lead can change this.'
  expect(await setLookingForMembers(id, true)).toEqual({ ok: false, message: refused })
  await backend.auth.signInWithPassword(ann)
  expect(await loadLookingForMembers(id)).toEqual({ state: 'ready', value: false })
  expect(await setLookingForMembers(id, true)).toEqual({ ok: true, value: true })
  await backend.auth.signInWithPassword(bob)
  const open = await loadOpenVisions()
  expect(open.state === 'ready' && open.value.find((one) => one.id === id)).toMatchObject({ title: goal.title })
})

test('each refusal of a cohort has its sentence', async () => {
  const [ann, bob] = await Promise.all([newPerson(), newPerson()])
  const plan = async (more: object) => {
    const id = uuidv4()
    const _plan = { id, title: 'Run', duration_days: 30, ...more }
    await ann.client.rpc('create_plan', { _plan })
    return id
  }
  const today = isoDay(new Date())
  const program = { template_id: 'mindful-month' }
  const [own, old] = await Promise.all([
    plan({ start_date: today }),
    plan({ ...program, start_date: shiftDay(today, -4000) }),
  ])
  await backend.auth.signInWithPassword(ann)
  const none = { ok: false, message: 'This plan has no cohort to join right now.' }
  expect([await joinCohort(own), await joinCohort(old)]).toEqual([none, none])
  await backend.auth.signInWithPassword(bob)
  expect(await joinCohort(own)).toEqual({ ok: false, message: 'Only people in this plan can join its cohort.' })
})
