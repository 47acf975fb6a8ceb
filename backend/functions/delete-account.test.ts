/*
 * Deletes accounts on a running backend and then looks into its tables and its folder of files for
 * what is left. Ann and Ben are filled with the same records and tied to each other once, before
 * all tests. The order of the first two tests matters: the first needs Ann's account and leaves
 * her session fresh, and the second deletes her. The later tests read only the schema or make
 * people of their own.
 */
import { mkdtempSync, readdirSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import { fillAll } from '../../scripts/sample/all-records'
import { type Backend, newPerson, operate, type Person, runDue, startBackend } from '../testing'

// Two people have used every feature, as the sample person does. One of them leaves.

const confirm = 'delete my account'
const folder = mkdtempSync(join(tmpdir(), 'wendlow-leaving-'))
let backend: Backend
let ann: Person
let ben: Person

/**
 * The address is read at each call, since `backend` is set only in `beforeAll`.
 */
const sql = <T = { name: string }>(text: string, params: unknown[] = []) => operate<T>(text, params, backend.url)

beforeAll(async () => {
  backend = await startBackend(folder)
  ;[ann, ben] = await Promise.all([newPerson(backend.url, 'Ann'), newPerson(backend.url, 'Ben')])
  // Twelve days in UTC, today first; `fillAll` gets them turned round, the oldest first.
  const days = Array.from({ length: 12 }, (_, ago) =>
    new Date(Date.now() - ago * 86_400_000).toISOString().slice(0, 10),
  )
  for (const me of [ann, ben]) {
    // One person after the other, not at once: Ann has to give up the shared name before Ben is
    // filled.
    await fillAll(me, days.toReversed())
    // Both have become the sample person, whose name only one can bear.
    await sql('update accounts set username = left(md5(id::text), 12) where id = $1', [me.id])
  }
  // What ties the two together.
  await ann.client.from('blocks').insert({ blocked_id: ben.id })
  await sql('select notify($1, $2, $3)', [ann.id, ben.id, 'friend_request'])
  // Both were filled alike, so the least of all names is also that of a page of Ben's.
  await sql(
    'update friend_pages set linked_user_id = $1 where owner_id = $2 and name = any (select min(name) from friend_pages)',
    [ann.id, ben.id],
  )
}, 180_000)

afterAll(async () => {
  // The backend may be missing if its start failed. It stops before its folder is removed.
  await backend?.stop()
  rmSync(folder, { recursive: true, force: true })
})

async function ask(person: Person, body: object) {
  const { data, error } = await person.client.functions.invoke('delete-account', { body })
  // For a refused call the client gives an error with the response in `context`. Tests so compare
  // either the data or the short code of the refusal.
  return error ? (await error.context.json()).error : data
}

/** Every table whose rows hold one of these words anywhere, with how many rows there are and a sum over all they say. */
async function rowsAbout(...words: string[]) {
  // Takes in the tables of every schema but the system's own, so a new table is searched without
  // being named here.
  const tables = await sql(
    `select format('%I.%I', nspname, relname) as name from pg_class c join pg_namespace n on n.oid = relnamespace
     where relkind = 'r' and nspname not in ('pg_catalog', 'information_schema') order by 1`,
  )
  // The whole row is searched as text, which also finds an id inside JSON or a longer string. Rows
  // are sorted before they are summed up, so that their order on disk makes no difference.
  const each = tables.map(
    ({ name }) => `select '${name}' as name, count(*)::int as rows, md5(string_agg(t::text, '' order by t::text)) as sum
      from ${name} t where t::text like any ($1)`,
  )
  // One statement for all tables, so they are all seen at the same moment.
  const found = await sql<{ name: string; rows: number; sum: string }>(each.join(' union all '), [
    words.map((word) => `%${word}%`),
  ])
  return found.filter(({ rows }) => rows > 0)
}

test('only the one who has just signed in, with the right words, can leave', async () => {
  // Moves the start of Ann's sessions back by so many hours, in place of waiting.
  const age = (hours: number) =>
    sql('update auth.sessions set created_at = now() - make_interval(hours => $1) where user_id = $2', [hours, ann.id])
  expect(await ask(ann, { probe: true })).toEqual({ ready: true })
  expect(await ask(ann, { confirm: 'yes' })).toBe('confirm')
  await age(25)
  expect(await ask(ann, { confirm })).toBe('reauth')
  // Fresh again, because the next test deletes Ann with this same session.
  await age(0)

  // A session that was ended elsewhere: the account stands, and nobody may be told that it is gone.
  const carl = await newPerson(backend.url)
  // Carl's client still holds its token; only the session behind it is gone.
  await sql('delete from auth.sessions where user_id = $1', [carl.id])
  expect(await ask(carl, { confirm })).toBe('reauth')
  expect(await sql('select id from accounts where id = $1', [carl.id])).toHaveLength(1)
})

test('no row and no file of theirs is left, and everybody else keeps theirs', async () => {
  const before = await rowsAbout(ann.id, ann.email)
  const bens = await rowsAbout(ben.id, ben.email)
  // Without these two checks, a search that finds nothing would also pass the comparison with an
  // empty list below.
  expect(before.length).toBeGreaterThan(20)
  expect(before.map(({ name }) => name)).toContain('storage.objects')

  expect(await ask(ann, { confirm })).toEqual({ ok: true })
  // Asked again with the same client, whose account is gone by now.
  expect(await ask(ann, { confirm })).toBe('not_signed_in')

  // Whoever listens still hears of deleted messages for some minutes.
  await sql(`update realtime.changes set at = at - interval '1 hour'`)
  await runDue(backend.url)
  expect(await rowsAbout(ann.id, ann.email)).toEqual([])
  // Here Ben's rows may change when Ann leaves: her block of him, her notification to him and the
  // link on his page go with her. They are left out of the comparison by sum.
  const tied = ['public.blocks', 'public.notifications', 'public.friend_pages', 'realtime.changes']
  const untied = (rows: typeof bens) => rows.filter(({ name }) => !tied.includes(name))
  expect(untied(await rowsAbout(ben.id, ben.email))).toEqual(untied(bens))
  // His pages are counted instead: one loses its link, but none may disappear.
  expect(await sql('select from friend_pages where owner_id = $1', [ben.id])).toHaveLength(
    bens.find(({ name }) => name === 'public.friend_pages')?.rows ?? 0,
  )
  // Files on disk are named by their version. Equal lists mean that no file was left behind
  // without its row, and that no row has lost its file.
  const named = await sql<{ version: string }>('select version from storage.objects')
  expect(readdirSync(join(folder, 'files')).sort()).toEqual(named.map(({ version }) => version).sort())
})

// The query first gathers the columns that refer to an account by foreign key, and those that
// follow such a column by a cascade. It then lists each uuid column in `public` that shares a name
// with one of them without being one itself. A new `owner_id` without a foreign key therefore
// fails here until it is bound or added to the list on purpose.
test('whatever names a person is bound to them', async () => {
  // A column called like those that refer to people, but that refers to nobody, would keep its rows.
  const loose = await sql(`
    with recursive people as (
      select conrelid, conkey[1] as attnum from pg_constraint
      where contype = 'f' and confrelid in ('accounts'::regclass, 'auth.users'::regclass) and cardinality(conkey) = 1
      union
      -- What goes with somebody's membership goes with them.
      select k.conrelid, k.conkey[at] from people p
      join pg_constraint k on k.confrelid = p.conrelid and k.contype = 'f' and k.confdeltype = 'c'
      join generate_series(1, 9) at on k.confkey[at] = p.attnum
    )
    select c.relname || '.' || a.attname as name from pg_attribute a join pg_class c on c.oid = a.attrelid
    where c.relkind = 'r' and c.relnamespace = 'public'::regnamespace and a.atttypid = 'uuid'::regtype
      and a.attname <> 'id' and a.attname in (select attname from people join pg_attribute using (attnum) where attrelid = conrelid)
      and not exists (select from people p where p.conrelid = c.oid and p.attnum = a.attnum)`)
  // What staff decided, and what they need of a reported item, outlives the accounts of both sides until its time is up.
  expect(loose.map(({ name }) => name).sort()).toEqual([
    'held_files.owner_id',
    'kept_records.author_id',
    'moderation_actions.actor_id',
    'moderation_actions.target_user_id',
    'reported_items.author_id',
    'staff_had.author_id',
  ])
})

test('of five who share a circle, a plan and a goal four leave at once, and the fifth has it all', async () => {
  const all = await Promise.all(Array.from({ length: 5 }, () => newPerson(backend.url)))
  const ids = all.map(({ id }) => id)
  const first = all[0] as Person
  const { data } = await first.client.rpc('create_circle_v2', { circle_name: 'Crew' }).single<{ id: string }>()
  const plan = { id: crypto.randomUUID(), title: 'Run', duration_days: 3, start_date: '2026-03-05' }
  await first.client.rpc('create_plan', { _plan: plan })
  const goal = crypto.randomUUID()
  await first.client.from('team_visions').insert({ id: goal, title: 'Swim' })
  const groups = { circle: data?.id, plan: plan.id, team: goal }
  for (const [name, group] of Object.entries(groups)) {
    const key = { circle: 'circle_id', plan: 'plan_id', team: 'vision_id' }[name]
    // The first person is left out, being in each group already as its maker. No role is given to
    // the others.
    const others = `insert into ${name}_members (${key}, user_id) select $1, unnest($2::uuid[])`
    await sql(others, [group, ids.slice(1)])
  }
  // All at once, so that a group may be passed on to somebody who is just leaving too. One after
  // the other would not try that.
  const left = await Promise.all(all.slice(0, 4).map((who) => ask(who, { confirm })))
  expect(left).toEqual(Array(4).fill({ ok: true }))
  const owned = await sql(
    `select (select role from circle_members where user_id = $1) as circle, (select role from plan_members where user_id = $1) as plan,
      (select role from team_members where user_id = $1) as team`,
    [ids[4]],
  )
  // The fifth joined without a role, so being owner of all three must come from the others'
  // leaving.
  expect(owned).toEqual([{ circle: 'owner', plan: 'owner', team: 'owner' }])
})
