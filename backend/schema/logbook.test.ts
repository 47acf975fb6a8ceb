import { newPerson, operate, runDue } from '../testing'

test('a report comes once a week to whoever asked for it, at their own hour', async () => {
  const ann = await newPerson()
  const next = async (zone = 'Asia/Karachi') =>
    (
      await operate<{ at: string }>(
        `select to_char(next_at at time zone $2, 'D HH24:MI') as at from weekly_report_prefs where user_id = $1`,
        [ann.id, zone],
      )
    )[0]?.at
  await operate(`update accounts set timezone = 'Asia/Karachi' where id = $1`, [ann.id])
  // A phone may know zones that the database doesn't yet.
  await ann.client.rpc('set_weekly_report', { _on: true, _weekday: 0, _hour: 19, _tz: 'Asia/Newtown' })
  expect(await next()).toBe('1 19:00')
  await ann.client.rpc('tell_zone', { _zone: 'America/New_York' })
  expect(await next('America/New_York')).toBe('1 19:00')
  await ann.client.rpc('tell_zone', { _zone: 'Asia/Karachi' })
  await operate(`update weekly_report_prefs set next_at = now() - interval '1 minute' where user_id = $1`, [ann.id])
  await Promise.all([runDue(), runDue()])
  const told = await ann.client.from('notifications').select('summary, metadata').eq('type', 'weekly_report')
  expect(told.data).toEqual([{ summary: 'Your week in numbers is ready.', metadata: { url: '/logbook?week=1' } }])
  expect(await next()).toBe('1 19:00')
  await ann.client.rpc('set_weekly_report', { _on: false })
  expect((await ann.client.from('weekly_report_prefs').select('is_on, next_at')).data).toEqual([
    { is_on: false, next_at: null },
  ])
})

test('only the newest code links a chat, once, and five an hour are enough', async () => {
  const ann = await newPerson()
  const code = async () => (await ann.client.rpc('telegram_link_code', { _consent: true })).data ?? ''
  const take = async (_code: string, chat: number) =>
    (await operate<{ who: string | null }>('select telegram_take_code($1, $2) as who', [_code, chat]))[0]?.who
  expect((await ann.client.rpc('telegram_link_code', { _consent: false })).error?.message).toContain('telegram:consent')
  const [first, second] = [await code(), await code()]
  expect(second).toMatch(/^[A-Z2-9]{8}$/)
  const chat = Date.now()
  expect(await take(first, chat)).toBeNull()
  const both = await Promise.all([take(second, chat), take(second, chat + 1)])
  expect(both.filter((who) => who === ann.id)).toHaveLength(1)
  expect((await ann.client.rpc('my_telegram_link')).data).toMatchObject({ linked: true })
  await ann.client.rpc('telegram_unlink')
  expect((await ann.client.rpc('my_telegram_link')).data).toEqual({ linked: false, linked_at: null })
  for (let n = 0; n < 3; n++) await code()
  expect((await ann.client.rpc('telegram_link_code', { _consent: true })).error?.message).toContain(
    'telegram:slow_down',
  )
  expect(
    (await ann.client.rpc('telegram_take_code' as never, { _code: second, _chat: 1 } as never)).error,
  ).not.toBeNull()
})
