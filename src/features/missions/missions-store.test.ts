/*
 * Runs the missions store against a running backend that sets its own limit on missions under way.
 * The tests share one person and build on each other, so their order counts: the first takes
 * missions on in this month and the next, and the following three go on from those rows. The last
 * signs in as somebody else. Some calls get a month that was loaded before the data changed, which
 * plays a phone that is behind.
 */
import { backend } from '@/core/data/backend'
import { isoDay, monthDays, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import {
  archiveChallenge,
  createChallenge,
  deleteLog,
  joinChallenge,
  leaveChallenge,
  loadLog,
  loadMyChallenges,
  saveLog,
} from '@/features/challenges/challenge-store'
import { store } from '@/platform/store'
import { toast } from '@/ui/motion/toast'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { isFinished } from './mission-rules'
import { countToday, letGo, loadThisMonth, markDone, tryMission } from './missions-store'

const today = isoDay(new Date())
const first = shiftDay(monthDays(today).to, 1)

let me: Person
beforeAll(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
  await store.set('wendlow:themes:region', 'uk')
  for (const month of [`${today.slice(0, 7)}-01`, first]) {
    // Can run again on the same database: the update on conflict still returns the theme's id,
    // where doing nothing would return no row and leave the missions without a theme to join.
    // Targets are 1, so a single count brings a mission to its end.
    await operate(
      `with theme as (
         insert into monthly_themes (month, region, slug, title, accent_light, accent_dark, published_at)
         values ($1, 'uk', 'steady', '{"en": "Steady"}', '#8A4B2A', '#F0B48A', now())
         on conflict (month, region) do update set slug = excluded.slug returning id
       )
       insert into mission_defs (theme_id, slug, sort, title, kind, target, unit, days)
       select id, v.* from theme, (values
         ('days', 1, '{"en": "Go"}'::jsonb, 'days', 1, null, 7), ('more', 2, '{"en": "Read"}', 'amount', 1, 'pages', null),
         ('once', 3, '{"en": "Call"}', 'once', null, null, null), ('last', 4, '{"en": "Rest"}', 'once', null, null, null)
       ) v on conflict do nothing`,
      [month],
    )
  }
})

const month = async (day: string) => {
  const found = await loadThisMonth(me.id, day)
  if (!found) throw new Error('No missions')
  return found
}

test('three missions are counted to their end, and on the 1st three new ones are free', async () => {
  const begun = await month(today)
  const [days, amount, once, last] = begun.missions
  if (!days || !amount || !once || !last) throw new Error('Four missions')
  // Pressed twice, or sent again after its answer was lost: one challenge.
  expect(await tryMission(me.id, days, begun, today)).toBe('ok')
  // begun still has no progress, so this isn't cut short as already active. It goes through again
  // with the same challenge id.
  expect(await tryMission(me.id, days, begun, today)).toBe('ok')
  expect(await tryMission(me.id, amount, begun, today)).toBe('ok')
  expect(await tryMission(me.id, once, begun, today)).toBe('ok')
  // This phone doesn't know yet of the other three, and no challenge stays behind.
  expect(await tryMission(me.id, { ...last, kind: 'days', target: 3 }, begun, today)).toBe('limit')
  const challenges = await loadMyChallenges(me.id, today)
  expect(challenges.state === 'ready' && challenges.value.map(({ title }) => title).sort()).toEqual(['Go.', 'Read'])

  const going = await month(today)
  for (const { id } of [days, amount]) {
    const progress = going.mine[id]
    expect(progress && (await countToday(me.id, progress, today))).toBe(true)
  }
  // What was counted to its end takes no place, neither here nor for the server.
  expect(await tryMission(me.id, last, await month(today), today)).toBe('ok')
  expect(await markDone(me.id, once.id, today)).toBe(true)
  const ended = await month(today)
  expect(
    [days, amount, once].map((one) => {
      const progress = ended.mine[one.id]
      return progress && isFinished(one, progress, ended.boards[progress.challengeId ?? ''], today)
    }),
  ).toEqual([true, true, true])

  // last is still active in this month, yet takes none of next month's three places.
  const next = await month(first)
  expect(next.mine).toEqual({})
  for (const one of next.missions.slice(0, 3)) expect(await tryMission(me.id, one, next, first)).toBe('ok')
})

test('a mission that was let go is counted on when it is tried again', async () => {
  const before = await month(today)
  const [days] = before.missions
  const progress = days && before.mine[days.id]
  if (!progress) throw new Error('Under way')
  expect(await letGo(me.id, progress)).toBe(true)
  // Has to be read again: in before the mission is still active, and tryMission would answer 'ok'
  // without writing.
  const gone = await month(today)
  expect(await tryMission(me.id, days, gone, today)).toBe('ok')
  const again = (await month(today)).mine[days.id]
  expect(again?.challengeId).toBe(progress.challengeId)
  // The day from the first test is still there, so this press takes it back. That leaves the
  // mission active with nothing counted today, which the test of the challenge's own page looks
  // for.
  expect(again && (await countToday(me.id, again, today))).toBe(true)
})

test('a challenge whose answer got lost is not left without its mission', async () => {
  const next = await month(first)
  const days = next.missions[0]
  if (!days) throw new Error('No mission')
  await letGo(me.id, next.mine[days.id] as never)
  // Taken before the spy, or the mock would call itself.
  const { fetch } = globalThis
  let lost = 0
  // The request reaches the server before its answer is thrown away, and only for the first POST
  // to challenges; the second try goes through.
  const request = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...asked) => {
    const answer = await fetch(...asked)
    if (lost > 0 || !/rest\/v1\/challenges/.test(String(asked[0])) || asked[1]?.method !== 'POST') return answer
    lost += 1
    throw new TypeError('Failed to fetch')
  })
  // With mine emptied, no earlier challenge is known, so one is created instead of joined.
  const taken = await tryMission(me.id, days, { ...next, mine: {} }, first)
  request.mockRestore()
  // lost being 1 shows that an answer really was dropped; 'ok' alone would not.
  expect([taken, lost]).toEqual(['ok', 1])
})

test("a mission follows its challenge's own page, where days have notes and one may leave", async () => {
  const found = Object.values((await month(today)).mine).find(
    ({ state, challengeId, countedOn }) => state === 'active' && challengeId && !countedOn,
  )
  const id = found?.challengeId ?? ''
  await saveLog({ id, uid: me.id, date: today }, { amount: 1, note: 'In the rain' }, [])
  // found was loaded before the note was saved, so this counts a day that exists. The upsert
  // ignores the duplicate, and the note survives.
  expect(found && (await countToday(me.id, found, today))).toBe(true)
  expect(await loadLog(id, me.id, today)).toMatchObject({ value: { note: 'In the rain' } })
  const show = jest.spyOn(toast, 'show').mockImplementation(() => {})
  expect(found && (await countToday(me.id, { ...found, countedOn: today }, today))).toBe(true)
  expect(await loadLog(id, me.id, today)).toMatchObject({ value: null })
  await show.mock.calls[0]?.[0].undo?.()
  expect(await loadLog(id, me.id, today)).toMatchObject({ value: { amount: 1, note: 'In the rain' } })

  const stateAfterLeaving = async () => {
    await leaveChallenge(id, me.id)
    return (await month(today)).mine[found?.missionId ?? '']?.state
  }
  // It was counted to its end, and stays done.
  expect(await stateAfterLeaving()).toBe('active')
  await deleteLog(id, me.id, today)
  // The first leaving ended the membership, so it takes a new one to leave again, now with no day
  // counted towards the target of 1.
  await joinChallenge(id, me.id)
  expect(await stateAfterLeaving()).toBe('let_go')
})

test('a mission that found no place can be counted once there is one', async () => {
  const other = await newPerson()
  // The store now acts for this person, so tests that need me must come earlier.
  await backend.auth.signInWithPassword(other)
  const seen = await loadThisMonth(other.id, today)
  const [days, amount, once, last] = seen?.missions ?? []
  if (!seen || !days || !amount || !once || !last) throw new Error('Four missions')
  // Written past the store, so seen knows nothing of them and the refusal comes from the server.
  const going = [amount, once, last].map(({ id }) => ({ user_id: other.id, mission_id: id }))
  await other.client.from('mission_progress').insert(going)
  expect(await tryMission(other.id, days, seen, today)).toBe('limit')
  await other.client.from('mission_progress').update({ state: 'let_go' }).eq('mission_id', last.id)
  // The refused press put its challenge away and forgot the id, so this one makes a new challenge
  // that can be counted.
  expect(await tryMission(other.id, days, seen, today)).toBe('ok')

  // One whose challenge was put away could never be counted: it takes no place, and is there to be tried anew.
  const away = {
    uid: other.id,
    circleId: null,
    title: 'Read',
    kind: 'amount',
    unit: 'pages',
    target: 1,
    days: 7,
  } as const
  const made = await createChallenge({ ...away, id: uuidv4(), startsOn: today })
  const challenge_id = made.state === 'ready' ? made.value : ''
  await other.client.from('mission_progress').update({ challenge_id }).eq('mission_id', amount.id)
  await archiveChallenge(challenge_id)
  const caught = await loadThisMonth(other.id, today)
  expect(caught?.mine[amount.id]).toMatchObject({ state: 'let_go', challengeId: null })
  expect(caught && (await tryMission(other.id, last, caught, today))).toBe('ok')

  const begun = caught?.mine[days.id]
  // A target of 1 is met by this, which frees the place that amount needs: once, last and days
  // were the three.
  expect(begun && (await countToday(other.id, begun, today))).toBe(true)
  expect(caught && (await tryMission(other.id, amount, caught, today))).toBe('ok')
  const anew = (await loadThisMonth(other.id, today))?.mine[amount.id]
  expect(anew && (await countToday(other.id, anew, today))).toBe(true)
})
