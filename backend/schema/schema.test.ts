import { execFile } from 'node:child_process'
import { readFileSync } from 'node:fs'
import { promisify } from 'node:util'
import { type Backend, newPerson, operate, startBackend } from '../testing'

// A backend of its own holds the schema alone, without the tables that other tests make.
let backend: Backend
beforeAll(async () => {
  backend = await startBackend()
})
afterAll(() => backend?.stop())

// Rules that every feature's tables must keep. Each query finds the ones that break it.
test.each([
  [
    'every table has row-level security',
    `select relname as name from pg_class where relnamespace = 'public'::regnamespace and relkind = 'r' and not relrowsecurity`,
  ],
  [
    // Without one, deleting a row reads the whole table that refers to it.
    'every foreign key has an index',
    `select k.conrelid::regclass || ' ' || k.conname as name from pg_constraint k
     where k.contype = 'f' and k.connamespace = 'public'::regnamespace and not exists (
       select from pg_index i where i.indrelid = k.conrelid and i.indkey[0] = any (k.conkey)
         -- One over a part of the rows finds no others.
         and (i.indpred is null or pg_get_expr(i.indpred, i.indrelid) ~ '^\\(\\w+ IS NOT NULL\\)$'))`,
  ],
  [
    'somebody not signed in reaches no table',
    `select relname as name from pg_class c where relnamespace = 'public'::regnamespace and relkind in ('r', 'v')
       and has_any_column_privilege('anon', c.oid, 'select, insert, update')`,
  ],
  [
    // Otherwise a caller's filter runs first, and one that fails where it fits spells out the rows that are left out.
    'every view that leaves out rows does so before anything else',
    `select relname as name from pg_class where relnamespace = 'public'::regnamespace and relkind = 'v'
       and pg_get_viewdef(oid) ~* '\\m(where|join|having|limit)\\M'
       and not coalesce(reloptions::text ~ 'security_barrier=(true|on|1)', false)`,
  ],
  [
    // Otherwise a caller's own search path could put another table in its place.
    "every procedure with the owner's rights names its search path",
    `select proname as name from pg_proc where prosecdef and pronamespace in ('public'::regnamespace, 'private'::regnamespace)
       and not coalesce(proconfig::text like '%search_path%', false)`,
  ],
  [
    // A plain date may be "infinity", and whatever counts up to it never ends.
    'every date is a `day`',
    `select attrelid::regclass || '.' || attname as name from pg_attribute join pg_class on pg_class.oid = attrelid
     where relnamespace = 'public'::regnamespace and relkind = 'r' and atttypid = 'date'::regtype
     union all
     select oid::regprocedure::text from pg_proc
     where pronamespace in ('public'::regnamespace, 'private'::regnamespace) and 'date'::regtype = any (proargtypes)`,
  ],
  [
    'leaving removes or releases everything',
    `select conrelid::regclass || ' ' || conname as name from pg_constraint
     where contype = 'f' and confrelid = 'accounts'::regclass and confdeltype not in ('c', 'n')`,
  ],
])('%s', async (_name, sql) => {
  const found = await operate<{ name: string }>(sql, [], backend.url)
  expect(found.map((row) => row.name)).toEqual([])
})

test('a table that reaches others is closed to whoever is in a pause, and to nobody else', async () => {
  const run = (sql: string, params: unknown[] = []) => operate(sql, params, backend.url)
  await run(
    'create table shouts (user_id uuid not null default auth.uid() references accounts on delete cascade, words text)',
  )
  await run(`select own_rows('shouts'), refuse_restricted_in('shouts')`)
  const [ann, bob] = await Promise.all([newPerson(backend.url), newPerson(backend.url)])
  await run(`insert into user_restrictions (user_id, kind) values ($1, 'ban'), ($2, 'warn')`, [ann.id, bob.id])
  expect((await ann.client.from('shouts').insert({ words: 'Hey' })).error?.message).toBe('restricted:ban:forever')
  expect((await bob.client.from('shouts').insert({ words: 'Hey' })).error).toBeNull()
})

test('tables are taken for an update without breaking off a request that meets it crosswise', async () => {
  const request = operate(
    `do $$ begin lock blocks in row exclusive mode; perform pg_sleep(0.5); lock accounts in row exclusive mode; end $$`,
    [],
    backend.url,
  )
  await new Promise((done) => setTimeout(done, 150))
  const update = operate(readFileSync('backend/schema/000-alone.sql', 'utf8'), [], backend.url)
  expect(await Promise.all([request, update])).toEqual([[], []])
})

test('an update makes of the last release what a new database is, and keeps its rows', async () => {
  const { stdout } = await promisify(execFile)(process.execPath, ['backend/schema/upgrade.ts'])
  // What is missing or left belongs into an `amend` above the table.
  expect(JSON.parse(stdout)).toEqual({ missing: [], left: [], emptied: [] })
})

test('typed nights, bans that nobody was told of and circles that were always open are known by their rows from before', async () => {
  const run = <T>(sql: string, params: unknown[] = []) => operate<T>(sql, params, backend.url)
  const ann = await newPerson(backend.url)
  await run(
    `insert into sleep_logs (id, user_id, local_date, bed_at, wake_at) values
       ($2, $1, '2026-01-05', '2026-01-04 23:10Z', '2026-01-05 06:45Z'),
       ($3, $1, '2026-01-06', '2026-01-05 23:10:07.5Z', '2026-01-06 06:45Z')`,
    [ann.id, ann.id, crypto.randomUUID()],
  )
  await run(
    `insert into moderation_actions (action, created_at) values ('preserve', '2026-01-05'), ('ban', '2026-01-06')`,
  )
  await run(
    `insert into user_restrictions (user_id, kind, starts_at) values ($1, 'ban', '2026-01-05'), ($1, 'ban', '2026-01-06')`,
    [ann.id],
  )
  await run(
    `insert into ended_pauses (address_hash, kind, starts_at) values ('a', 'ban', '2026-01-05'), ('a', 'ban', '2026-01-06')`,
  )
  const ben = await newPerson(backend.url)
  await run(
    `with made as (
       insert into circles (name, join_code, created_by, visibility, created_at) values
         ('Always open', private.new_join_code(), $1, 'public', '2026-01-05'), ('Opened', private.new_join_code(), $1, 'public', '2026-01-05') returning id, name
     )
     insert into circle_members (circle_id, user_id, history_from)
     select id, $1::uuid, null from made union all select id, $2, case name when 'Always open' then now() end from made`,
    [ann.id, ben.id],
  )
  for (const [file, what] of [
    ['300-circles', 'open from their first day'],
    ['210-health', 'typed before that was kept'],
    ['158-decisions', "bans for a child''s sake"],
  ]) {
    await run(`delete from private.amendments where what = '${what}'`)
    const text = readFileSync(`backend/schema/${file}.sql`, 'utf8')
    const amendments = text.match(/^select amend\(.*?\$\$\);/gms)?.filter((sql) => sql.includes(`'${what}'`)) ?? []
    expect(amendments.length).toBeGreaterThan(0)
    for (const sql of amendments) await run(sql)
  }
  const nights = await run('select is_typed, id = user_id as has_old_id from sleep_logs order by local_date')
  expect(nights).toEqual([
    { is_typed: true, has_old_id: false },
    { is_typed: false, has_old_id: false },
  ])
  expect(await run('select name from circles where opened_at = created_at')).toEqual([{ name: 'Always open' }])
  for (const table of ['user_restrictions', 'ended_pauses']) {
    expect(await run(`select is_silent from ${table} where starts_at < '2026-02-01' order by starts_at`)).toEqual([
      { is_silent: true },
      { is_silent: false },
    ])
  }
})
