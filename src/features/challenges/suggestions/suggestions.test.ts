import { backend } from '@/core/data/backend'
import { dateWords } from '@/core/date-words'
import { shiftDay } from '@/core/days'
import { setPaths } from '@/core/paths'
import { newPerson, type Person } from '../../../../backend/testing'
import type { Challenge } from '../challenge-rules'
import { suggestionsFrom } from './suggestion-rules'
import { joinSuggested, loadSuggestions, putAway } from './suggestions-store'

const today = new Date().toISOString().slice(0, 10)
const TUESDAY = '2025-03-04'

test('each suggestion says why it is one, and team goals close to a plan come first', () => {
  const cohort = { planId: 'p', templateId: '75-hard', circleId: 'c', circleName: 'Hard' }
  const challenge = (startsOn: string, endsOn: string, circleName: string | null = 'Crew') =>
    ({ id: startsOn + endsOn, title: 'Walk', circleName, startsOn, endsOn }) as Challenge
  const vision = (id: string, category: string) => ({ id, title: id, category, targetDate: null, description: '' })
  const found = suggestionsFrom(
    {
      cohorts: [
        { ...cohort, weekStart: '2025-03-03' },
        { ...cohort, weekStart: '2025-02-24' },
      ],
      challenges: [
        challenge('2025-03-05', '2025-03-11'),
        challenge('2025-03-07', '2025-03-20'),
        challenge('2025-02-26', TUESDAY, null),
        challenge(TUESDAY, '2025-03-10'),
      ],
      visions: [vision('band', 'custom'), vision('run', 'fitness_cohort')],
    },
    ['fitness', 'toString'],
    TUESDAY,
  )
  expect(found.map(({ why }) => why)).toEqual([
    'For people who started 75 Hard this week, as you did.',
    `For people who started 75 Hard the week of ${dateWords('2025-02-24', 'date')}, as you did.`,
    'In Crew, starts tomorrow.',
    `In Crew, starts ${dateWords('2025-03-07', 'date')}.`,
    'In a circle you are in, last day today.',
    `In Crew, until ${dateWords('2025-03-10', 'date')}.`,
    'Open to new members, and close to a plan you are on.',
    'Open to new members.',
  ])
  expect(found.slice(-2).map(({ href }) => href)).toEqual(['/team/run', '/team/band'])
})

test('only whoever wants suggestions has some: a cohort to join, and nothing that was put away', async () => {
  setPaths(['./circle/[id].tsx', './challenge/[id].tsx'])
  const [me, sara] = await Promise.all([newPerson(), newPerson()])
  await backend.auth.signInWithPassword(me)
  const begin = async (who: Person) => {
    const id = crypto.randomUUID()
    const _plan = { id, title: 'Hard', duration_days: 75, start_date: today, template_id: '75-hard' }
    await who.client.rpc('create_plan', { _plan, _tasks: [], _habits: [] })
    return id
  }
  const [mine, hers] = [await begin(me), await begin(sara)]
  await sara.client.rpc('join_program_cohort', { _plan_id: hers })
  const crew = await sara.client
    .rpc('create_circle_v2', { circle_name: 'Crew' })
    .single<{ id: string; join_code: string }>()
  await backend.rpc('join_circle', { code: crew.data?.join_code ?? '' })
  const days = { starts_on: today, ends_on: shiftDay(today, 6) }
  const walk = { circle_id: crew.data?.id, created_by: sara.id, title: 'Walk', kind: 'days', target: 5, ...days }
  await sara.client.from('challenges').insert(walk)

  const found = async () => {
    const answer = await loadSuggestions(me.id, today)
    return answer.state === 'ready' ? answer.value : answer.state
  }
  expect(await found()).toEqual([])
  await backend.from('users').update({ match_opt_in: true }).eq('id', me.id)
  const [cohort, challenge] = (await found()) as { key: string }[]
  expect([cohort, challenge]).toMatchObject([
    { kind: 'cohort', planId: mine, why: expect.stringContaining('75 Hard this week') },
    { kind: 'challenge', title: 'Walk' },
  ])

  expect(await joinSuggested(me.id, mine)).toEqual({ ok: true, circleId: cohort?.key.split(':')[1] })
  expect(await found()).toEqual([challenge])
  // Two presses at once: neither is forgotten.
  expect(await Promise.all([putAway(me.id, 'cohort:x'), putAway(me.id, challenge?.key ?? '')])).toEqual([true, true])
  expect([await found(), await putAway(me.id, 'cohort:x')]).toEqual([[], true])
})
