import { backend } from '@/core/data/backend'
import { failureWords } from '@/core/data/failure-words'
import { isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate } from '../../../../backend/testing'
import { createCircleInOne } from '../create-circle'
import { loadCircle } from '../page/circle-store'
import { awayToday, awayWords, currentAway } from './away-rules'
import { AWAY_WORDS, endAway, setAway } from './away-store'

test('words for the end of a time away', () => {
  // A Wednesday.
  const words = (until: string | null) => awayWords({ until }, '2026-03-04')
  expect([null, '2026-03-01', '2026-03-04', '2026-03-05', '2026-03-06', '2026-03-10', '2026-03-11'].map(words)).toEqual(
    [
      'Away for now',
      'Away today',
      'Away today',
      'Away until tomorrow',
      'Away until Friday',
      'Away until Tuesday',
      expect.stringMatching(/^Away until .*11/),
    ],
  )
})

test('a member goes away, changes their mind and comes back', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const request = { id: uuidv4(), name: 'Crew', kind: 'general', habit: null, source: null } as const
  const made = await createCircleInOne({ ...request, visibility: 'private', size: 'close' })
  if (!made.ok) throw new Error(made.message)
  const today = isoDay(new Date())
  const now = async (day = today) => currentAway((await loadCircle(me.id, made.id))?.away ?? [], me.id, day)
  const go = async (until: string | null, note = '') => {
    const answer = await setAway(me.id, made.id, today, { until, note }, [{ note: 'With my mother' }])
    return answer.state === 'failed' ? failureWords(answer, AWAY_WORDS) : answer.state
  }

  const week = shiftDay(today, 6)
  expect(await go(week, ' With my mother ')).toBe('ready')
  expect(await now(week)).toEqual({ userId: me.id, from: today, until: week, note: 'With my mother' })
  expect(await now(shiftDay(week, 1))).toBeNull()
  expect(await go(null)).toBe('ready')
  expect(await now(shiftDay(week, 1))).toMatchObject({ until: null, note: null })
  expect(await go(shiftDay(today, 400))).toBe('Pick a day from today to a year ahead.')
  expect(await go(week, 'x'.repeat(81))).toBe('Keep the note to 80 letters.')

  // Back on a later day: the days before stay days away.
  await operate('update circle_away set from_date = from_date - 3 where circle_id = $1', [made.id])
  expect(await endAway(me.id, made.id, today)).toMatchObject({ state: 'ready' })
  const { away = [] } = (await loadCircle(me.id, made.id)) ?? {}
  expect([awayToday(away, today).size, awayToday(away, shiftDay(today, -1)).size]).toEqual([0, 1])
})
