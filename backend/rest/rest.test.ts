import { type Backend, newPerson, operate, type Person, startBackend } from '../testing'

// Tables of its own show the whole dialect, so this file runs its own backend.
const SCHEMA = [
  `create table projects (
    id int primary key, owner_id uuid not null default auth.uid() references accounts on delete cascade,
    title text not null, completed_at timestamptz, tags text[] default '{}', steps int default 7 check (steps < 100),
    code text unique, secret text, fts tsvector generated always as (to_tsvector('simple', title)) stored)`,
  `create table tasks (
    id int primary key, plan_id int references projects on delete cascade, parent_id int references tasks,
    title text, due date, amount numeric)`,
  `create table notes (plan_id int primary key references projects, body text)`,
  `select own_rows('projects', '{secret}', 'owner_id')`,
  `revoke select on projects from authenticated`,
  `grant select (id, owner_id, title, completed_at, tags, steps, code, fts) on projects to authenticated`,
  `grant select, insert, update, delete on tasks, notes to authenticated`,
  `create function projects_after(_day date, _limit int default 10) returns table (id int, title text, due date)
    language sql as 'select t.id, t.title, t.due from tasks t where t.due > _day order by t.due desc limit _limit'`,
  `create function my_projects() returns setof projects language sql security definer as 'select * from projects order by id desc'`,
  `create function one_project(_id int) returns projects language sql security definer as 'select * from projects where id = _id'`,
  `create function add_up(_numbers int[], _more jsonb) returns int
    language sql as 'select sum(n)::int + (_more ->> ''n'')::int from unnest(_numbers) n'`,
  `create function refuse(_word text) returns void language plpgsql as 'begin raise exception ''%'', _word using hint = ''why''; end'`,
  `create function endless() returns void language sql as 'select pg_sleep(600)'`,
  `grant execute on all functions in schema public to authenticated`,
]

let backend: Backend
let ann: Person
let bob: Person

beforeAll(async () => {
  backend = await startBackend()
  for (const sql of SCHEMA) await operate(sql, [], backend.url)
  ann = await newPerson(backend.url)
  bob = await newPerson(backend.url)
  const { client } = ann
  const projects = await client.from('projects').insert([
    { id: 1, title: 'Read, (slowly)', tags: ['a', 'b'], code: 'X1' },
    { id: 2, title: 'Night_walks "far"', completed_at: '2026-03-01T10:00:00+05:00', tags: [] },
    { id: 3, title: 'Rest', tags: [] },
  ])
  const tasks = await client.from('tasks').insert([
    { id: 10, plan_id: 1, title: 'open', due: '2026-01-05', amount: '0.10' },
    { id: 11, plan_id: 1, parent_id: 10, title: 'close', due: null },
    { id: 12, plan_id: 2, title: 'open', due: '2026-01-01', amount: 12345678901234567890n },
    { id: 13, title: 'loose' },
  ])
  const notes = await client.from('notes').insert({ plan_id: 2, body: 'n' })
  expect([projects.error, tasks.error, notes.error]).toEqual([null, null, null])
})

afterAll(() => backend?.stop())

const ids = (rows: unknown) => (rows as { id: number }[]).map((row) => row.id)

test.each<[string, (c: Person['client']) => PromiseLike<{ data: unknown; error: unknown }>, number[]]>([
  ['equal', (c) => c.from('projects').select('id').eq('title', 'Read, (slowly)'), [1]],
  [
    'instants, whatever their zone',
    (c) => c.from('projects').select('id').eq('completed_at', '2026-03-01T05:00:00Z'),
    [2],
  ],
  ['not equal leaves out nothing-there', (c) => c.from('tasks').select('id').neq('due', '2026-01-05'), [12]],
  ['at least and below', (c) => c.from('tasks').select('id').gte('id', 11).lt('id', 13), [11, 12]],
  ['in a list with commas', (c) => c.from('projects').select('id').in('title', ['Read, (slowly)', 'Rest']), [1, 3]],
  ['in an empty list', (c) => c.from('projects').select('id').in('id', []), []],
  ['is null, and not', (c) => c.from('tasks').select('id').is('due', null).not('plan_id', 'is', null), [11]],
  ['pattern without case', (c) => c.from('projects').select('id').ilike('title', 'READ%'), [1]],
  ['escaped pattern', (c) => c.from('projects').select('id').ilike('title', 'night\\_%'), [2]],
  ['match of several', (c) => c.from('tasks').select('id').match({ title: 'open', plan_id: 2 }), [12]],
  ['or with a quoted pattern', (c) => c.from('projects').select('id').or('title.ilike."%, (s%",id.eq.3'), [1, 3]],
  ['or of ands', (c) => c.from('tasks').select('id').or('and(plan_id.eq.1,due.is.null),not.and(id.lt.13)'), [11, 13]],
  ['or with a list', (c) => c.from('tasks').select('id').or('id.in.(10,12),plan_id.is.null'), [10, 12, 13]],
  [
    'text search',
    (c) => c.from('projects').select('id').textSearch('fts', 'walks -sea', { type: 'websearch', config: 'simple' }),
    [2],
  ],
  ['array contains', (c) => c.from('projects').select('id').contains('tags', ['b']), [1]],
  [
    'order, nothing-there last',
    (c) => c.from('tasks').select('id').order('due', { nullsFirst: false }),
    [12, 10, 11, 13],
  ],
  [
    'several orders',
    (c) => c.from('tasks').select('id').order('title').order('id', { ascending: false }),
    [11, 13, 12, 10],
  ],
  ['a range', (c) => c.from('tasks').select('id').range(1, 2), [11, 12]],
  [
    'a filter on an inner relation',
    (c) => c.from('tasks').select('id, projects!inner(id)').not('projects.completed_at', 'is', null),
    [12],
  ],
  ['an inner relation of many', (c) => c.from('projects').select('id, tasks!inner()').is('tasks.due', null), [1]],
  [
    'a procedure read like a table',
    (c) => c.rpc('projects_after', { _day: '2025-12-31' }).not('title', 'is', null).limit(1),
    [10],
  ],
  [
    'a procedure by GET',
    (c) => c.rpc('projects_after', { _day: '2026-01-02', _limit: 5 }, { get: true }).select('id'),
    [10],
  ],
])('filters: %s', async (_name, ask, wanted) => {
  const { data, error } = await ask(ann.client)
  expect(error).toBeNull()
  const found = ids(data)
  expect(found).toEqual(wanted)
})

test.each<[string, (c: Person['client']) => PromiseLike<{ data: unknown; error: unknown }>, unknown]>([
  [
    'two levels, with another name',
    (c) => c.from('tasks').select('name:title, projects(title, notes(body))').eq('id', 12).single(),
    { name: 'open', projects: { title: 'Night_walks "far"', notes: { body: 'n' } } },
  ],
  [
    'many rows with their own filter, order and limit',
    (c) =>
      c
        .from('projects')
        .select('id, tasks(id)')
        .order('id', { referencedTable: 'tasks', ascending: false })
        .limit(1, { referencedTable: 'tasks' })
        .neq('tasks.id', 11)
        .lt('id', 3),
    [
      { id: 1, tasks: [{ id: 10 }] },
      { id: 2, tasks: [{ id: 12 }] },
    ],
  ],
  ['how many', (c) => c.from('projects').select('tasks(count)').eq('id', 1).single(), { tasks: [{ count: 2 }] }],
  [
    'the row above in the same table',
    (c) => c.from('tasks').select('tasks(id)').eq('id', 11).single(),
    { tasks: { id: 10 } },
  ],
  [
    'a relation by its key',
    (c) => c.from('projects').select('users!projects_owner_id_fkey!inner(bio)').eq('id', 1).single(),
    { users: { bio: null } },
  ],
  ['numbers as the database has them', (c) => c.from('tasks').select('amount').eq('id', 10).single(), { amount: 0.1 }],
  ['a single value', (c) => c.rpc('add_up', { _numbers: [1, 2], _more: { n: 4 } }), 7],
  ['one row of a procedure', (c) => c.rpc('one_project', { _id: 3 }).select('title'), { title: 'Rest' }],
  [
    "relations of a procedure's rows",
    (c) => c.rpc('my_projects').select('id, tasks(id)').limit(1).single(),
    { id: 3, tasks: [] },
  ],
])('answers: %s', async (_name, ask, wanted) => {
  expect(await ask(ann.client)).toMatchObject({ error: null, data: wanted })
})

test('counts all rows, with a page of them or with none', async () => {
  const { client } = ann
  expect(await client.from('tasks').select('id', { count: 'exact' }).limit(1)).toMatchObject({
    count: 4,
    data: [{ id: 10 }],
  })
  expect(await client.from('tasks').select('id', { count: 'exact', head: true })).toMatchObject({
    count: 4,
    data: null,
  })
  expect(await client.from('tasks').delete({ count: 'exact' }).eq('id', 99)).toMatchObject({ count: 0, status: 204 })
})

test.each<[string, (c: Person['client']) => PromiseLike<{ error: unknown; status: number }>, number, string]>([
  ['no such table', (c) => c.from('nothing').select(), 404, 'PGRST205'],
  ['no such column to read', (c) => c.from('projects').select('nothing'), 400, '42703'],
  ['no such column to write', (c) => c.from('projects').insert({ id: 9, nothing: 1 }), 400, 'PGRST204'],
  ['no such procedure', (c) => c.rpc('nothing'), 404, 'PGRST202'],
  [
    'an argument that the procedure lacks',
    (c) => c.rpc('one_project', { _id: 1, _x: 2 }, { get: true }),
    404,
    'PGRST202',
  ],
  ['no such relation', (c) => c.from('projects').select('push_tokens(quiet)'), 400, 'PGRST200'],
  ['a filter that is none', (c) => c.from('projects').select('id').or('id.nothing.3'), 400, 'PGRST100'],
  ['a value of another type', (c) => c.from('projects').select('id').eq('id', 'x; drop table projects'), 400, '22P02'],
  ['no row where one is due', (c) => c.from('projects').select('id').eq('id', 99).single(), 406, 'PGRST116'],
  ['already there', (c) => c.from('notes').insert({ plan_id: 2 }), 409, '23505'],
  ['over a limit', (c) => c.from('projects').update({ steps: 100 }).eq('id', 1), 400, '23514'],
  ['a hidden column', (c) => c.from('projects').select('secret'), 403, '42501'],
  ['a column that the server keeps', (c) => c.from('projects').update({ secret: 'x' }).eq('id', 1), 403, '42501'],
  ['a word of a procedure', (c) => c.rpc('refuse', { _word: 'todo:limit' }), 400, 'P0001'],
  ['a change of every row', (c) => c.from('projects').update({ steps: 1 }), 400, '21000'],
])('refuses: %s', async (_name, ask, status, code) => {
  expect(await ask(ann.client)).toMatchObject({ status, error: { code } })
})

test('writes: what is left out, repeats, and rows asked back', async () => {
  const { client } = ann
  const table = () => client.from('projects')
  const rows = [
    { id: 20, title: 'a', steps: 1 },
    { id: 21, title: 'b' },
  ]
  const plain = await table().insert(rows).select('id, steps')
  expect(plain.data).toEqual([
    { id: 20, steps: 1 },
    { id: 21, steps: null },
  ])
  const filled = await table()
    .insert(
      [
        { id: 22, title: 'c', steps: 2 },
        { id: 23, title: 'd' },
      ],
      { defaultToNull: false },
    )
    .select('steps')
  expect(filled.data).toEqual([{ steps: 2 }, { steps: 7 }])

  const merged = await table().upsert({ id: 20, title: 'new' }).select('title, steps').single()
  expect(merged.data).toEqual({ title: 'new', steps: 1 })
  const ignored = await table()
    .upsert({ id: 99, title: 'other', code: 'X1' }, { onConflict: 'code', ignoreDuplicates: true })
    .select('id')
  expect(ignored).toMatchObject({ error: null, data: [] })

  // More rows than the one expected: nothing is written.
  const tooMany = await table().update({ title: 'same' }).in('id', [20, 21]).select('id').single()
  expect(tooMany.error?.code).toBe('PGRST116')
  const kept = await table().delete().gte('id', 20).select('title').order('id')
  expect(kept.data?.map((row) => row.title)).toEqual(['new', 'b', 'c', 'd'])
  expect(await table().insert([])).toMatchObject({ error: null, status: 201 })
})

test('the rules hold for everybody else, signed in or not', async () => {
  const others = await bob.client.from('projects').select('id')
  const changed = await bob.client.from('projects').update({ title: 'mine' }).eq('id', 1).select('id')
  const taken = await bob.client.from('projects').insert({ id: 30, title: 'x', owner_id: ann.id })
  expect([others.data, changed.data, taken.error?.code]).toEqual([[], [], '42501'])

  const ask = (headers: Record<string, string>) => fetch(`${backend.url}/rest/v1/projects?select=id`, { headers })
  const forged = `${btoa('{"alg":"none"}')}.${btoa(`{"role":"service_role","exp":9999999999}`)}.`
  const statuses = await Promise.all([
    ask({ apikey: backend.key }),
    ask({}),
    ask({ apikey: backend.key, authorization: `Bearer ${forged}` }),
  ])
  expect(statuses.map((answer) => answer.status)).toEqual([401, 401, 401])
})

test('statements that never end hold up nobody else, however many one person sends, and are broken off', async () => {
  const carl = await newPerson(backend.url)
  const endless = Array.from({ length: 20 }, () => carl.client.rpc('endless').then(({ error }) => error?.code))
  const others = bob.client.from('tasks').select('id')
  expect(await Promise.race([...endless, others.then(({ error }) => error)])).toBeNull()
  expect(await Promise.race(endless)).toBe('57014')
})
