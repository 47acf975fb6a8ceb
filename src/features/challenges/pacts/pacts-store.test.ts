import { backend } from '@/core/data/backend'
import { writesSoFar, writtenSince } from '@/core/data/changed'
import { readDay } from '@/core/day/day-rows'
import { dayWindow, isoDay, shiftDay } from '@/core/days'
import { uuidv4 } from '@/core/ids'
import { newPerson, operate, type Person } from '../../../../backend/testing'
import source from './day-source'
import { derivePact } from './pact'
import { type PactInput, pactState } from './pact-rules'
import {
  answerInvite,
  clearPactDay,
  invitePact,
  leavePact,
  loadChatPacts,
  loadPacts,
  logPactDay,
  nudgePact,
  pactsAvailable,
  setPactAway,
  spendPactFreeze,
  wholePact,
} from './pacts-store'

const today = isoDay(new Date())
const ago = (days: number) => shiftDay(today, -days)

let me: Person
let sara: Person
beforeEach(async () => {
  ;[me, sara] = await Promise.all([newPerson(undefined, 'Mia'), newPerson(undefined, 'Sara')])
  await backend.auth.signInWithPassword(me)
})

const usernameOf = async (who: Person) =>
  (await who.client.from('users').select('username').eq('id', who.id).single()).data?.username
const asked = { id: uuidv4(), title: ' Walks ', action: 'Walk', conversationId: null, today }
const mine = async () => {
  const answer = await loadPacts(me.id, today)
  if (answer.state !== 'ready') throw new Error(answer.state)
  return { ...answer.value, pacts: answer.value.pacts.map((pact) => derivePact(pact, me.id, today)) }
}
/** Sara asks, and the person says yes. */
async function newPact() {
  const _username = await usernameOf(me)
  const ask = { _title: 'Walks', _action: 'Walk', _username, _conversation_id: null, _today: today }
  const { data } = await sara.client.rpc('invite_to_pact', ask)
  const [invite] = (await mine()).invites
  expect(invite).toMatchObject({ fromId: sara.id, fromName: 'Sara', title: 'Walks', action: 'Walk' })
  expect(await answerInvite(invite?.id ?? '', true, today)).toEqual({ ok: true })
  return data as string
}

test('a form whose first ask arrived without an answer can ask somebody else', async () => {
  const [first, second] = [await newPerson(), await newPerson()]
  const form = { ...asked, id: uuidv4() }
  const ask = async (person: typeof first) => invitePact({ ...form, username: (await usernameOf(person)) ?? '' })
  expect(await ask(first)).toEqual({ ok: true, id: form.id })
  const other = await ask(second)
  expect(other).toMatchObject({ ok: true, id: expect.not.stringMatching(form.id) })
  expect(await ask(second)).toEqual(other)
})

test('a reason that was taken out while its line broke off does not come back', async () => {
  const pact = await newPact()
  const send = globalThis.fetch
  let broken = false
  const line = jest.spyOn(globalThis, 'fetch').mockImplementation(async (...request) => {
    if (broken || !String(request[0]).includes('log_pact_day')) return send(...request)
    broken = true
    await new Promise((done) => setTimeout(done, 300))
    throw new TypeError('Failed to fetch')
  })
  const first = logPactDay(pact, 'skipped', 'Job interview', today)
  await new Promise((done) => setTimeout(done, 50))
  expect(await Promise.all([first, logPactDay(pact, 'skipped', null, today)])).toEqual([{ ok: true }, { ok: true }])
  line.mockRestore()
  const { data } = await sara.client.from('mutual_streak_logs').select('status, reason').eq('user_id', me.id)
  expect(data).toEqual([{ status: 'skipped', reason: null }])
})

test('from an ask to a pact that has ended', async () => {
  expect([await mine(), await pactsAvailable()]).toEqual([{ ready: true, pacts: [], invites: [] }, true])
  // As a Japanese keyboard writes it.
  const wide = (text: string) => text.replace(/\w/g, (sign) => String.fromCharCode(sign.charCodeAt(0) + 0xfee0))
  const username = `@@${wide((await usernameOf(sara))?.toUpperCase() ?? '')} `
  expect(await invitePact({ ...asked, action: 'Wlk', username })).toMatchObject({ ok: true, id: asked.id })
  // Sent again because the answer got lost, it is the same ask; another form's is another.
  expect(await invitePact({ ...asked, username })).toMatchObject({ ok: true, id: asked.id })
  expect(await invitePact({ ...asked, id: uuidv4(), username })).toEqual({ ok: false, why: 'already' })
  const ago11 = `update mutual_streaks set created_at = created_at - interval '11 minutes' where created_by_user_id = $1`
  await operate(ago11, [me.id])
  expect(await invitePact({ ...asked, action: 'Run', username })).toEqual({ ok: false, why: 'already' })
  expect(await invitePact({ ...asked, username: 'nobody_here' })).toEqual({ ok: false, why: 'no_person' })
  expect(await invitePact({ ...asked, username: null })).toEqual({ ok: false, why: 'no_chat' })
  expect((await mine()).pacts).toMatchObject([
    { stage: 'waiting', askedName: 'Sara', partnerId: sara.id, title: 'Walks' },
  ])
  const { data } = await sara.client.from('mutual_streak_invites').select('id').single()
  await sara.client.rpc('decline_pact_invite', { _invite_id: data?.id })
  const [declined] = (await mine()).pacts
  expect(declined).toMatchObject({ stage: 'declined', hadPartner: false })
  expect(await nudgePact(declined?.id ?? '', today)).toBe('waiting')
  expect([await leavePact(declined?.id ?? ''), await leavePact(declined?.id ?? '')]).toEqual([
    ...[{ ok: true }, { ok: true }],
  ])

  const pact = await newPact()
  expect(await logPactDay(pact, 'skipped', ' '.repeat(5) + 'y'.repeat(250), today)).toEqual({ ok: true })
  expect((await mine()).pacts).toMatchObject([{ stage: 'active', mine: 'skipped', myReason: 'y'.repeat(200) }])
  expect([await clearPactDay(pact, today), await clearPactDay(pact, today)]).toEqual([{ ok: true }, { ok: true }])
  expect([await spendPactFreeze(pact, today), await setPactAway(pact, ago(-14), today)]).toMatchObject([
    ...[{ why: 'no_freeze' }, { why: 'away_range' }],
  ])
  await sara.client.rpc('leave_pact', { _streak_id: pact })
  const before = writesSoFar()
  expect(await logPactDay(pact, 'skipped', null, today)).toEqual({ ok: false, why: 'waiting' })
  expect([...writtenSince(before)]).toContain('mutual_streaks')
  expect((await mine()).pacts).toMatchObject([{ stage: 'alone', hadPartner: true, partnerName: 'Sara' }])
})

test('the server counts a run as the app does', async () => {
  const pact = await newPact()
  let seed = 7
  const chance = () => {
    seed = (seed * 48271) % 2147483647
    return seed / 2147483647
  }
  for (let round = 0; round < 12; round += 1) {
    const length = 10 + Math.floor(chance() * 60)
    const spans = Array.from({ length }, (_, n) => ago(length - 1 - n))
    const logs = [me.id, sara.id].flatMap((userId) =>
      spans.flatMap((date): PactInput['logs'] => {
        const luck = chance()
        return luck > 0.12 ? [{ userId, date, status: luck > 0.25 ? 'done' : 'skipped', reason: null }] : []
      }),
    )
    const freezes = spans.filter(() => chance() > 0.8).map((date) => ({ date, usedBy: me.id }))
    const away = chance() > 0.5 ? [{ userId: sara.id, from: ago(12), until: ago(9) }] : []
    await operate('delete from mutual_streak_logs where streak_id = $1', [pact])
    await operate('delete from mutual_streak_freezes where streak_id = $1', [pact])
    await operate('delete from mutual_streak_away where streak_id = $1', [pact])
    await operate(
      `insert into mutual_streak_logs (streak_id, user_id, date, status)
       select $1, "userId", date, status from json_to_recordset($2) l ("userId" uuid, date date, status text)`,
      [pact, JSON.stringify(logs)],
    )
    await operate('insert into mutual_streak_freezes (streak_id, date) select $1, d from unnest($2::date[]) d', [
      ...[pact, freezes.map(({ date }) => date)],
    ])
    await operate(
      `insert into mutual_streak_away (streak_id, user_id, from_date, until_date)
       select $1, "userId", "from", until from json_to_recordset($2) a ("userId" uuid, "from" date, until date)`,
      [pact, JSON.stringify(away)],
    )
    const input = { members: [me.id, sara.id], startDate: today, logs, freezes, away }
    for (const open of [1, 2]) {
      const { verdicts, keptDays, ...state } = pactState(input, today, open)
      const [walked] = await operate(
        `select run, best, freezes, broken_on::text as "brokenOn", broken_run as "brokenRun", yesterday
         from private.walk_pact($1, $2, $3)`,
        [pact, today, open],
      )
      expect(walked).toEqual({ ...state, yesterday: verdicts.get(ago(1)) })
    }
    // What is loaded tells the same.
    const [loaded] = (await mine()).pacts
    expect(loaded?.state).toEqual(pactState({ ...input, startDate: loaded?.startDate ?? '' }, today))
    // So does what the phone keeps of it, in few words.
    const kept = JSON.stringify(loaded)
    expect(kept.length).toBeLessThan(2500)
    expect(derivePact(wholePact(JSON.parse(kept), me.id), me.id, today).state).toEqual(loaded?.state)
  }
})

test("a day's lines tell of ticks, absences, freezes and a yes", async () => {
  const pact = await newPact()
  await logPactDay(pact, 'done', null, today)
  const lines = async () => (await readDay(me.id, today, [source])(source)).map(({ text, detail }) => [text, detail])
  expect(await lines()).toEqual([
    ['Did your part of Walks', 'A pact with Sara'],
    ['Joined a pact with Sara', 'Walks'],
  ])
  await sara.client.rpc('log_pact_day', { _streak_id: pact, _status: 'done', _reason: null, _today: today })
  await setPactAway(pact, ago(-1), today)
  await operate('insert into mutual_streak_freezes (streak_id, date, used_by) values ($1, $2, $3)', [
    ...[pact, '2026-03-10', me.id],
  ])
  expect(await lines()).toEqual([
    ...[
      ['Kept Walks with Sara', null],
      ['Away from Walks', 'Until tomorrow'],
    ],
    ...[
      ['Used a freeze to keep Walks going', 'It covered Tuesday'],
      ['Joined a pact with Sara', 'Walks'],
    ],
  ])
  await logPactDay(pact, 'skipped', null, today)
  // Days keep their words when the pact is left.
  await leavePact(pact)
  expect((await lines())[0]).toEqual(['Set aside Walks', null])
  expect(dayWindow(today).from).toBeTruthy()
})

test('a chat asks for its own pact alone', async () => {
  const pact = await newPact()
  const chat = crypto.randomUUID()
  const shown = async (id: string) => {
    const answer = await loadChatPacts(me.id, today, id)
    return answer.state === 'ready' && answer.value.pacts[0]?.id
  }
  expect(await shown(chat)).toBeUndefined()
  await operate('update mutual_streaks set conversation_id = $2 where id = $1', [pact, chat])
  expect(await shown(chat)).toBe(pact)
})
