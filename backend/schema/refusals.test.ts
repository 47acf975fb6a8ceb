import { pauseWords } from '../../src/core/data/pause-words'
import { type Backend, newPerson, operate, type Person, startBackend } from '../testing'

// A switch is off for everybody, so this file has a backend of its own.
let backend: Backend
let ann: Person
let bob: Person
const run = <T>(sql: string, params: unknown[] = []) => operate<T>(sql, params, backend.url)

beforeAll(async () => {
  backend = await startBackend()
  await run(`create table shouts (
    id int primary key, user_id uuid default auth.uid() references accounts on delete cascade, words text, tags text[],
    deleted_at timestamptz)`)
  await run(`select own_rows('shouts'), refuse_restricted_in('shouts', '{words,tags}', 'user_id'),
    refuse_when_off_in('shouts', 'feature.letters.enabled', '{words,tags}'), refuse_without_terms_in('shouts', '{words,tags}', 'user_id')`)
})
afterAll(() => backend?.stop())

beforeEach(async () => {
  ;[ann, bob] = await Promise.all([newPerson(backend.url), newPerson(backend.url)])
  await run('delete from shouts')
})

const shut: [name: string, sentence: RegExp, close: () => Promise<unknown>, open: () => Promise<unknown>][] = [
  [
    'in a pause',
    /^Posting to others is paused until /,
    () => run(`insert into user_restrictions (user_id, kind, ends_at) values ($1, 'timeout', '2199-01-01Z')`, [ann.id]),
    () => run('update user_restrictions set lifted_at = now()'),
  ],
  [
    'while the feature is switched off',
    /^Letters to others are switched off for everyone/,
    () => run(`insert into app_config values ('feature.letters.enabled', 'false')`),
    () => run('delete from app_config'),
  ],
  [
    'without having agreed to the guidelines',
    /^Please agree to the community guidelines first/,
    () => run('update accounts set terms_accepted_at = null where id = $1', [ann.id]),
    () => run('update accounts set terms_accepted_at = now()'),
  ],
]

test.each(shut)(
  '%s nobody writes to others, and everybody takes back what they said',
  async (_name, sentence, close, open) => {
    const shouts = () => ann.client.from('shouts')
    await shouts().insert([
      { id: 1, words: 'Hey', tags: ['a'] },
      { id: 2, words: 'You' },
    ])
    await close()
    const refused = [
      shouts().insert({ id: 3, words: 'Again' }),
      shouts().update({ words: 'Other words' }).eq('id', 1),
      shouts()
        .update({ tags: ['b'], deleted_at: 'now' })
        .eq('id', 1),
      shouts().upsert({ id: 1, words: 'Over it' }),
    ]
    for (const { error } of await Promise.all(refused)) expect(pauseWords(error)).toMatch(sentence)
    const takenBack = [
      shouts().update({ words: '', tags: [], deleted_at: 'now' }).eq('id', 1),
      shouts().update({ words: 'You', deleted_at: 'now' }).eq('id', 2),
    ]
    for (const { error } of await Promise.all(takenBack)) expect(error).toBeNull()
    expect((await shouts().delete().eq('id', 2)).error).toBeNull()
    await open()
    expect((await shouts().update({ words: 'Back' }).eq('id', 1)).error).toBeNull()
  },
)

test('the writer of a row is asked about, whoever sends it', async () => {
  await run(`insert into user_restrictions (user_id, kind) values ($1, 'ban'), ($2, 'warn')`, [ann.id, bob.id])
  const shout = (id: number, who: string | null) => run('insert into shouts values ($1, $2)', [id, who])
  await expect(shout(1, ann.id)).rejects.toThrow('restricted:ban:forever')
  await Promise.all([shout(2, bob.id), shout(3, null)])
  expect(await run('select id from shouts order by id')).toEqual([{ id: 2 }, { id: 3 }])
})

test('in raid mode nobody comes into a team goal or a cohort of strangers, and everybody goes on in theirs', async () => {
  const goal = crypto.randomUUID()
  await ann.client.from('team_visions').insert({ id: goal, title: 'Swim', is_public: true })
  const { data: _code } = await ann.client.rpc('new_team_invite_code', { _vision_id: goal })
  await ann.client.from('team_vision_invites').insert({ vision_id: goal, invited_user_id: bob.id })
  const { data: invited } = await bob.client.rpc('my_team_invites').single<{ id: string }>()
  const plan = crypto.randomUUID()
  const program = { id: plan, title: 'Run', duration_days: 30, template_id: '30-day-fitness' }
  const start_date = new Date().toISOString().slice(0, 10)
  await bob.client.rpc('create_plan', { _plan: { ...program, start_date }, _tasks: [], _habits: [] })
  const join = async () => [
    await bob.client.from('team_members').insert({ vision_id: goal, user_id: bob.id }),
    await bob.client.rpc('join_team_vision_by_code', { _code }),
    await bob.client.rpc('accept_team_invite', { _invite_id: invited?.id }),
    await bob.client.rpc('join_program_cohort', { _plan_id: plan }),
  ]
  await run(`insert into app_config values ('safety.raid_mode', '{"on": true}')`)
  const refused = await join()
  const own = await ann.client.from('team_visions').insert({ id: crypto.randomUUID(), title: 'Run' })
  await run('delete from app_config')
  for (const { error } of refused) expect(pauseWords(error)).toMatch(/^Joining .* paused for a while/)
  expect(own.error).toBeNull()
  expect((await join()).map(({ error }) => error?.code)).toEqual([undefined, undefined, undefined, undefined])
})

test('raid mode ends by itself', async () => {
  const raid = async (value: object) => {
    await run(
      `insert into app_config values ('safety.raid_mode', $1) on conflict (key) do update set value = excluded.value`,
      [JSON.stringify(value)],
    )
    return (await run<{ raid: boolean }>('select private.raid_mode() as raid'))[0]?.raid
  }
  const at = (hours: number) => new Date(Date.now() + hours * 3_600_000).toISOString()
  expect([await raid({ on: 'yes' }), await raid({ on: true, until: at(-1) })]).toEqual([false, false])
  expect([await raid({ on: true, until: at(1) }), await raid({ on: true })]).toEqual([true, true])
})
