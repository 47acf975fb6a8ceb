/*
 * Plays a pact from invitation to end between two people. Requests are held back at chosen
 * moments, so that a second press, a closed sheet or a change of page comes in between, and are
 * then let go. A tick shows before the server has it, so the rows themselves are read by SQL where
 * it matters. Days come from the browser's clock and time zone, not from the machine running the
 * journey.
 */
import { deepEqual } from 'node:assert/strict'
import { operate, writeLately } from '../backend/testing.ts'
import { atRest } from '../scripts/tools/phone.ts'
import { back } from './back.ts'
import { holdRequests } from './hold-answer.ts'
import { until } from './notices.ts'
import { journey, type Stage } from './stage.ts'

const DAY_MS = 86_400_000

/** The phone's clock is that of another place. */
async function liveIn({ context, page }: Stage, timezoneId: string) {
  // Devtools sessions exist in Chromium only. The zone is set before the pacts are opened, so that
  // their first day is already counted in it.
  const devtools = await context.newCDPSession(page)
  await devtools.send('Emulation.setTimezoneOverride', { timezoneId })
}
/**
 * Runs inside the page, so a changed zone and a moved clock both count. Month 3 and day 9 become
 * 03 and 09, as the database writes them.
 */
const dayThere = ({ page }: Stage, later = 0) =>
  page.evaluate((ms) => {
    const at = new Date(Date.now() + ms)
    return [at.getFullYear(), at.getMonth() + 1, at.getDate()].map((n) => String(n).padStart(2, '0')).join('-')
  }, later * DAY_MS)

const sql = <T>({ person }: Stage, text: string, ...values: unknown[]) =>
  operate<T>(text, values, (person.client as unknown as { supabaseUrl: string }).supabaseUrl)

const usernameOf = async ({ person }: Stage) =>
  (await person.client.from('users').select('username').eq('id', person.id).single()).data?.username

journey('A pact between Auckland and Los Angeles lasts a week, and the next morning is a new day', async (noor) => {
  const bo = await noor.another('Bo')
  await liveIn(noor, 'Pacific/Auckland')
  await liveIn(bo, 'America/Los_Angeles')

  await noor.open(`/streaks?with=@@${await usernameOf(bo)}`)
  await noor.write('What you both do each day', 'Walk')
  await noor.write('Name of the pact', 'Walks')
  await noor.press('Send the invite')
  await noor.see('Waiting for Bo to say yes.')
  await bo.open('/streaks')
  await bo.press('Accept')
  // The first day is Noor's, which may be tomorrow here: nobody's turn yet.
  await bo.see('Skip today')

  // Six days go by. Then Noor logs hers, while Bo's page is open.
  const today = await dayThere(bo)
  // The numbers count back from Bo's today: 1 to 6 fills the six days before it, 0 to 0 today
  // alone. Days that are already there stay as they are.
  const days = (who: string, from: number, to: number) =>
    sql(
      noor,
      `insert into mutual_streak_logs (streak_id, user_id, date)
       select streak_id, user_id, $2::date - n from mutual_streak_members, generate_series($3::int, $4::int) n
       where user_id = $1 on conflict do nothing`,
      ...[who, today, from, to],
    )
  await Promise.all([days(bo.person.id, 1, 6), days(noor.person.id, 1, 6)])
  await bo.open('/streaks')
  await bo.see('Your longest run is 6 days')
  // Bo's open page isn't told of this row by the journey. With the tick that follows, the run of 6
  // grows to 7, and the page must show Noor's half as well.
  await days(noor.person.id, 0, 0)
  await bo.page.getByRole('checkbox', { name: 'Log Walks today' }).click()
  await bo.see('A week, together')
  await bo.see('both in today')
  await bo.see('Your longest run is 7 days')

  // Bo's page stays open over night.
  await bo.page.clock.setSystemTime(Date.now() + DAY_MS)
  // Moving the clock fires no event, so the one that a tab sends when it is looked at again is
  // sent by hand.
  await bo.page.evaluate(() => document.dispatchEvent(new Event('visibilitychange')))
  await bo.see('your turn')

  // A reason is told once, also where its sheet was put away while it was sent.
  const reason = bo.page.getByPlaceholder('Anything to add, for your partner')
  await bo.press('Skip today')
  await reason.fill('At the hospital')
  const letGo = await holdRequests(bo, /log_pact_day/)
  await bo.press('Mark skipped')
  await bo.page.keyboard.press('Escape')
  // The sheet has to be gone before the request is let go, or the journey wouldn't play a sheet
  // put away while sending.
  await reason.waitFor({ state: 'detached' })
  letGo()
  await bo.page.getByRole('button', { name: 'Skipped today' }).click()
  await bo.press('Clear today instead')
  await bo.press('Skip today')
  await reason.waitFor()
  deepEqual(await reason.inputValue(), '')
  await bo.press('Cancel')

  // A tick that is still on its way would take back what is skipped since.
  const skip = bo.page.getByRole('button', { name: 'Skip today' })
  // The pattern catches both calls, because the two presses tick and then untick. Skip must stay
  // disabled as long as they are held.
  const writeOn = await holdRequests(bo, /(log|clear)_pact_day/)
  await bo.press('Log Walks today')
  await bo.press('Log Walks today')
  deepEqual(await skip.isDisabled(), true)
  writeOn()
  await bo.page.getByRole('button', { name: 'Skip today', disabled: false }).waitFor()

  await bo.press('Log Walks today')
  await bo.see('waiting on them')
  // The tick shows ahead of the server.
  const logged = await until(
    () =>
      sql<{ date: string }>(
        noor,
        'select date::text from mutual_streak_logs where user_id = $1 and date >= $2 order by date',
        ...[bo.person.id, today],
      ),
    ({ length }) => length > 1,
  )
  // Bo's clock has moved since today was read, so the two dates are a day apart: the tick before
  // the night and the one just made.
  deepEqual(logged, [{ date: today }, { date: await dayThere(bo) }])
})

journey("The days of a pact outlive it, and the partner's account", async (noor) => {
  const bo = await noor.another('Bo')
  const today = await dayThere(noor)
  const asked = { _title: 'Walks', _action: 'Walk', _username: await usernameOf(noor), _conversation_id: null }
  const { data: pact } = await bo.person.client.rpc('invite_to_pact', { ...asked, _today: today })
  // Goes by the menu instead of an address, so that the running app keeps its unfinished requests
  // between visits.
  const toPacts = async () => {
    await noor.press('Open menu')
    await noor.press(/^Pacts/)
  }
  await noor.open('/')
  await toPacts()
  const accept = await holdRequests(noor, /accept_pact_invite/)
  await noor.press('Accept')
  await back(noor)
  await toPacts()
  const no = noor.page.getByRole('button', { name: 'Not now' })
  // On return the invitation must still be locked, as its acceptance is on the way. Either way of
  // marking a button disabled will do.
  await no.and(noor.page.locator(':disabled, [aria-disabled=true]')).waitFor()
  accept()
  // Of two presses the last one counts, also for who has left meanwhile.
  const letGo = await holdRequests(noor, /log_pact_day/)
  await noor.press('Log Walks today')
  await noor.see('waiting on them')
  await back(noor)
  // The wait starts before the visit, or a quick answer would be missed.
  const read = noor.page.waitForResponse(/pacts_today/)
  await toPacts()
  await read
  await noor.press('Log Walks today')
  letGo()
  await atRest(noor.page)
  // The first press ticked and the one after the return unticked, so no row may be left.
  deepEqual(await sql(noor, 'select date from mutual_streak_logs where user_id = $1', noor.person.id), [])
  await noor.press('Log Walks today')
  await bo.person.client.rpc('log_pact_day', { _streak_id: pact, _status: 'done', _reason: null, _today: today })

  await bo.open('/streaks')
  await bo.press('Leave Walks')
  const leave = await holdRequests(bo, /rpc\/leave/)
  await bo.page.getByRole('button', { name: 'Leave', exact: true }).click()
  // A tick would go nowhere meanwhile.
  await bo.page.getByRole('checkbox', { name: 'Log Walks today', disabled: true }).waitFor()
  leave()
  await bo.see('No pacts yet')
  await noor.open('/streaks')
  await noor.see('Your partner left this pact, so the run has ended.')
  await bo.person.client.functions.invoke('delete-account', { body: { confirm: 'delete my account' } })
  deepEqual(await sql(noor, 'select id from auth.users where id = $1', bo.person.id), [])
  await noor.open('/day')
  await noor.see('Did your part of Walks')
  await noor.open('/streaks')
  await noor.press('Remove it')
  await noor.press(/^Remove$/)
  await noor.see('No pacts yet')
  await noor.open('/day')
  // The day keeps its line a second time: first with the partner's account gone, now with the pact
  // removed too.
  await noor.see('Did your part of Walks')
})

journey('A pact that a block ends goes from the chat in which it is pressed', async (noor) => {
  const bo = await noor.another('Bo')
  await writeLately(noor.person, bo.person)
  const { data: chat } = await noor.person.client.rpc('start_dm', { _peer: bo.person.id })
  // Here the chat tells who is invited, and the username stays null, the reverse of the invitation
  // above.
  const asked = { _title: 'Walks', _action: 'Walk', _username: null, _conversation_id: chat }
  const _today = await dayThere(noor)
  await noor.person.client.rpc('invite_to_pact', { ...asked, _today })
  const { data: invite } = await bo.person.client.from('mutual_streak_invites').select('id').single()
  await bo.person.client.rpc('accept_pact_invite', { _invite_id: invite?.id ?? '', _today })
  await noor.open(`/chat/${chat}?kind=dm`)
  await noor.see('Your pact')
  await noor.press('Chat menu')
  await noor.press(/^Block$/)
  // The page isn't opened again after the block: the chat on screen must drop the pact by itself.
  await noor.page.getByText('Your pact').waitFor({ state: 'detached' })
})
