/*
 * Runs the export against a real database and compares the copy with what direct SQL finds there.
 * A fresh person is made and signed in before each test, and `buildExport` and `readAll` read
 * through that session while `operate` plants, changes and counts rows. The last tests hold the
 * table list against the database's own catalog, so that a new table or a weak sort order fails
 * here.
 */
import { backend } from '@/core/data/backend'
import { writeDraft } from '@/core/data/drafts'
import { setAside } from '@/core/data/set-aside'
import type { OwnTable } from '@/core/joins'
import { exceptions } from '../../../../backend/schema/exceptions'
import { newPerson, operate, type Person, writeLately } from '../../../../backend/testing'
import { fillAll } from '../../../../scripts/sample/all-records'
import { buildExport, readAll } from './export-store'
import { exportTables } from './export-tables'

/**
 * The same list that `buildExport` walks, so counts and order below follow it when a table is
 * added.
 */
const TABLES = exportTables()

let me: Person

beforeEach(async () => {
  me = await newPerson()
  await backend.auth.signInWithPassword(me)
})

/**
 * Days are cut from UTC time, 86,400,000 ms each: `isoDay(1)` is the UTC date 24 hours ago.
 */
const isoDay = (ago: number) => new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10)

test('the copy holds every record once, as well-formed text', async () => {
  await fillAll(me, [isoDay(2), isoDay(1), isoDay(0)])
  // Far more than a page, all written at one moment.
  await operate(
    `insert into habit_logs (user_id, habit_id, date, status)
     select $1, id, current_date - 2000 - day, 'done' from habits, generate_series(1, 700) day where user_id = $1`,
    [me.id],
  )
  // Cut off in the middle, so it can't be parsed; it has to come back as raw text under
  // `unreadable_on_phone`.
  await setAside(`wendlow:diary:draft:${me.id}:2026-05-01`, '{"text":"Half a pa')
  await writeDraft(`wendlow:todo:${me.id}`, { title: 'Half a to-do' })
  const steps: number[] = []
  const { pieces, could_not_read } = await buildExport(me.id, me.email, (step) => steps.push(step))
  const text = await new Blob(pieces).text()
  const copy = JSON.parse(text)
  // The document is glued together from pieces of bytes. Writing the parsed copy anew must give
  // the same text, which proves every comma and indent, and would also show a part named twice, as
  // parsing keeps just the last.
  expect(text).toBe(JSON.stringify(copy, null, 2))
  expect(Object.keys(copy)).toEqual(['app', 'exported_at', 'account', 'could_not_read', 'note', 'parts'])
  expect(copy.account).toMatchObject({ id: me.id, email: me.email, display_name: 'Amina' })
  expect(could_not_read).toEqual([])
  // One step for the account, one for each table and three for the day numbers and the phone's two
  // parts, hence + 4. Steps count finished reads, so they rise by one although several reads run
  // at once.
  expect(steps).toEqual(Array.from({ length: TABLES.length + 4 }, (_, step) => step + 1))

  // Reads end in any order, but each part keeps its place in the list. Parts without rows have no
  // key, so they are filtered from the expected names too.
  const names = [...TABLES.map(({ name }) => name), 'day_numbers', 'unsaved_on_phone', 'unreadable_on_phone']
  expect(Object.keys(copy.parts)).toEqual(names.filter((name) => copy.parts[name]))
  const there = await operate<{ name: string }>(`select relname as name from pg_class where relkind = 'r'`)
  for (const { name, owner = 'user_id' } of TABLES) {
    // A listed table may be absent from this database; the count below would fail on it.
    if (!there.some((table) => table.name === name)) continue
    // A letter to oneself isn't read before its day.
    const sealed = name === 'letters' ? 'and not (recipient_id = sender_id and deliver_at > now())' : ''
    // An owner can be one column or several: with a and b this becomes `$1 in (a,b)`, and a row
    // that matches both still counts once.
    const sql = `select count(*)::int as n from ${name} where $1 in (${[owner].flat()}) ${sealed}`
    const [row] = await operate<{ n: number }>(sql, [me.id])
    const rows = (copy.parts[name] ?? []) as object[]
    // Distinct rows, all rows and the database's count must agree. A doubled row makes the second
    // number exceed the first, a lost one leaves both below the third. The name is there to tell
    // which table failed.
    expect([name, new Set(rows.map((one) => JSON.stringify(one))).size, rows.length]).toEqual([name, row?.n, row?.n])
  }
  // Each habit got 700 extra days, so three habits make 2,100 rows: more than two pages of 1,000.
  expect(copy.parts.habit_logs.length).toBeGreaterThan(2000)
  expect(copy.parts.unsaved_on_phone).toEqual([{ form: 'draft:wendlow:todo', words: { title: 'Half a to-do' } }])
  // A plan comes with all of its tasks, also those that nobody has ticked.
  const [{ n: planned } = { n: 0 }] = await operate<{ n: number }>(
    'select count(*)::int as n from plan_tasks join plans p on p.id = plan_id where owner_id = $1',
    [me.id],
  )
  const tasks = copy.parts.plans.flatMap((plan: { tasks: { task_text: string }[] }) => plan.tasks)
  expect([tasks.length, tasks.every(({ task_text }: { task_text: string }) => task_text !== '')]).toEqual([
    planned,
    true,
  ])
  expect(copy.parts.unreadable_on_phone).toMatchObject([{ text: '{"text":"Half a pa' }])
}, 60_000)

test('bills, bots and chats are told by their names, also to whoever has left the circle', async () => {
  const ann = await newPerson(undefined, 'Ann')
  const made = await ann.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<Record<string, string>>()
  await me.client.rpc('join_circle', { code: made.data?.join_code })
  const bill = { _circle: made.data?.id, _currency: 'USD', _total_minor: 900 }
  // Splits 900 evenly: 450 each for two people, the full 900 for one.
  const shares = (...people: Person[]) => people.map(({ id }) => ({ user: id, share_minor: 900 / people.length }))
  await ann.client.rpc('create_circle_bill', { ...bill, _title: 'Taxi', _paid_by: ann.id, _shares: shares(ann, me) })
  await ann.client.rpc('create_circle_bill', { ...bill, _title: 'Tea', _paid_by: me.id, _shares: shares(ann) })
  const _username = `c${me.id.slice(0, 8)}_bot`
  await ann.client.rpc('create_bot', { _username, _name: 'Kettle' })
  await me.client.rpc('bot_open_chat', { _username })
  await writeLately(ann, me)
  const { data: talk } = await ann.client.rpc('start_dm', { _peer: me.id })
  await me.client.rpc('name_conversation', { _conversation: talk, _title: 'Ann from work', _seen: [] })
  const own = await me.client.rpc('create_circle_v2', { circle_name: 'Walkers' }).single<Record<string, string>>()
  await me.client.rpc('create_circle_channel', {
    _circle: own.data?.id,
    _name: 'Far away',
    _topic: 'Two days and more',
  })
  // Names no circle, so it covers both Crew and Walkers. It comes before the export, because the
  // names must be found without a membership.
  await me.client.from('circle_members').delete().eq('user_id', me.id)

  const { pieces, could_not_read } = await buildExport(me.id, me.email)
  const { parts } = JSON.parse(await new Blob(pieces).text())
  expect(could_not_read).toEqual([])
  expect(parts.circle_bill_shares).toMatchObject([{ share_minor: 450, bill: { title: 'Taxi', currency: 'USD' } }])
  const owed = [{ share_minor: 900, settled_at: null, person: { display_name: 'Ann' } }]
  expect(parts.circle_bills).toMatchObject([{ title: 'Tea', parts: owed }])
  expect(parts.bot_chats).toMatchObject([{ bot: { username: _username, name: 'Kettle' } }])
  expect(parts.chat_names).toEqual([{ conversation_id: talk, user_id: me.id, name: 'Ann from work' }])
  expect(parts.channels_made).toMatchObject([{ name: 'far-away', topic: 'Two days and more' }])
})

test('what is written or deleted meanwhile hides and doubles no other row', async () => {
  await operate(
    `insert into water_logs (user_id, local_date, ml, created_at)
     select $1, current_date, n, now() - interval '1 day' from generate_series(1, 2500) n`,
    [me.id],
  )
  // Every planted row has its own `ml` and all share one `created_at`, so `ml` identifies a row
  // while `id` has to break the tie between pages.
  const read: number[] = []
  await readAll({ name: 'water_logs' }, me.id, async (rows) => {
    read.push(...rows.map(({ ml }) => Number(ml)))
    // Only the first page of 1,000 triggers the changes; from the second on, 2,000 or more are
    // read.
    if (read.length > 1000) return
    // Deletes 400 rows already read. Pages counted by offset would now skip the next 400; going on
    // after the last row's values doesn't.
    await operate('delete from water_logs where user_id = $1 and ml = any ($2)', [me.id, read.slice(0, 400)])
    await operate('insert into water_logs (user_id, local_date, ml) values ($1, current_date, 9999)', [me.id])
  })
  // The deleted rows stay in the result, since they were read before, and the row added meanwhile
  // comes once.
  expect(read.sort((a, b) => a - b)).toEqual([...Array.from({ length: 2500 }, (_, n) => n + 1), 9999])
})

test('pages that are too long to be sent together come one by one', async () => {
  // 'word ' is 5 characters, so each entry has 900,000 and all twelve 10.8 million. When the
  // server refuses a page as too large, `readAll` asks again from the same place with a tenth of
  // the rows: 1,000, 100, 10, 1.
  await operate(
    `insert into journal_entries (user_id, date, content) select $1, current_date - n, repeat('word ', 180000) from generate_series(1, 12) n`,
    [me.id],
  )
  const read: unknown[] = []
  const pages = TABLES.find(({ name }) => name === 'journal_entries') as OwnTable
  await readAll(pages, me.id, async (rows) => void read.push(...rows))
  expect(read).toHaveLength(12)
})

test('only a table that is missing is left out in silence', async () => {
  const take = async () => {}
  expect(await readAll({ name: 'streaks' }, me.id, take)).toEqual({ missing: true, error: null })
  // 42703 is PostgreSQL's code for an unknown column. The table exists and may hold rows, so this
  // must surface as an error and not as missing.
  const lacksColumn = await readAll({ name: 'habits', columns: 'id, nonsense', order: ['id'] }, me.id, take)
  expect(lacksColumn).toMatchObject({ missing: false, error: { code: '42703' } })
})

test("somebody new gets a copy without parts, and nobody's records but their own", async () => {
  const { pieces } = await buildExport(me.id, null)
  // Having no rows is no failure: empty parts are dropped and nothing is listed as unread.
  expect(JSON.parse(await new Blob(pieces).text())).toMatchObject({ parts: {}, could_not_read: [] })
})

test('a copy without anything in it is none', async () => {
  // Without a session the reads fail, and when no part was read in full `buildExport` throws
  // instead of giving a file of gaps.
  await backend.auth.signOut({ scope: 'local' })
  await expect(buildExport(me.id, me.email)).rejects.toThrow('nothing read')
})

test('the order of each table tells its rows apart', async () => {
  // Lists the columns of each unique index. Those with a condition are left out, as they promise
  // nothing about the rows outside it.
  const keys = await operate<{ name: string; columns: string[] }>(
    `select c.relname as name, array_agg(a.attname::text) as columns
     from pg_index i join pg_class c on c.oid = i.indrelid
     join pg_attribute a on a.attrelid = c.oid and a.attnum = any (i.indkey)
     where i.indisunique and i.indpred is null and c.relnamespace = 'public'::regnamespace group by i.indexrelid, c.relname`,
  )
  for (const { name, owner = 'user_id', order = ['created_at', 'id'] } of TABLES) {
    const own = keys.filter((key) => key.name === name)
    // One index is enough if each of its columns is the owner or in the order: unique (user_id,
    // local_date) suits the order `local_date`. Were two rows alike in the order, a page ending
    // between them would lose the second.
    const told = own.some(({ columns }) => columns.every((column) => column === owner || order.includes(column)))
    // Tables without such an index here, absent ones among them, pass.
    expect([name, own.length === 0 || told]).toEqual([name, true])
  }
})

test('the copy has every table in which somebody writes', async () => {
  // Ownership is read from foreign keys: any table that points to an account must be exported or
  // listed as an exception.
  const owned = await operate<{ name: string }>(
    `select distinct conrelid::regclass::text as name from pg_constraint
     where contype = 'f' and connamespace = 'public'::regnamespace
       and confrelid in ('accounts'::regclass, 'auth.users'::regclass) order by 1`,
  )
  // A new table is named in its feature's `joins.ts`, or beside its SQL with the reason why not: `300-circles.exceptions.ts`.
  const leftOut = exceptions('notCopied')
  const exported = TABLES.map(({ name }) => name)
  const forgotten = owned.filter(({ name }) => !exported.includes(name) && !Object.hasOwn(leftOut, name))
  expect(forgotten).toEqual([])
})
