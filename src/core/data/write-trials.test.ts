import { AsyncLocalStorage } from 'node:async_hooks'
import { globSync } from 'node:fs'
import { dirname, join } from 'node:path'
import { newPerson, operate, type Person } from '../../../backend/testing'
import { isoDay } from '../days'
import { uuidv4 } from '../ids'
import { type Failed, failed } from './answer'
import { backend } from './backend'
import { hasRead } from './changed'
import { failureWords } from './failure-words'
import type { AnyTrial } from './write-trials'

// A bad day for every write that a feature names in its `writes.trial.ts`: the answer gets lost and one presses again with
// other words; another phone has written or deleted meanwhile; a stranger knows the id; somebody was removed or blocked.

const features = join(__dirname, '../../features')
const trials = globSync('**/writes.trial.ts', { cwd: features })
  .sort()
  .flatMap((file) =>
    (require(join(features, file)).default as AnyTrial[]).map((trial) => [dirname(file), trial.stored, trial] as const),
  )

/** All are tried side by side: who sends a request, and whether its answer gets lost, follows from where it was begun. */
const phone = new AsyncLocalStorage<{ token: string; loses: boolean }>()
const realFetch = globalThis.fetch
globalThis.fetch = async (input, init) => {
  const from = phone.getStore()
  if (!from) return realFetch(input, init)
  const headers = new Headers(init?.headers)
  headers.set('authorization', `Bearer ${from.token}`)
  const answer = await realFetch(input, { ...init, headers })
  if (from.loses && !/^(GET|HEAD)$/.test(init?.method ?? 'GET')) throw new TypeError('fetch failed')
  return answer
}
beforeAll(() => void jest.spyOn(console, 'info').mockImplementation(() => {}))
afterAll(() => {
  globalThis.fetch = realFetch
  return backend.auth.stopAutoRefresh()
})

async function as<T>(person: Person, write: () => Promise<T>, loses = false): Promise<T> {
  const { data } = await person.client.auth.getSession()
  return phone.run({ token: data.session?.access_token ?? '', loses }, write)
}

/** "done", "refused", or what is wrong with how it says so. */
async function outcomeOf(write: Promise<unknown>): Promise<string> {
  const outcome = await write.catch((error: Error) => `Threw: ${error.message}`)
  const { ok, state, why, message } = (outcome ?? {}) as Record<string, unknown>
  if (outcome === null || outcome === true || ok === true || state === 'ready') return 'done'
  const answer = state === 'failed' ? (outcome as Failed) : failed('refused')
  const own = typeof outcome === 'string' ? outcome : ok === false ? String(message ?? '') : null
  const sentence = own ?? failureWords(answer)
  return state === 'missing' || why === 'offline' || /^Threw|connection/.test(sentence) ? sentence : 'refused'
}

const WORDS = ['one', 'two', 'three', 'four', 'five', 'six', 'seven', 'eight', 'nine', 'ten', 'eleven', 'twelve']
const FIRST_AMOUNT = 141

/** The rows of one trial, told by the words that only it writes. Numbers are looked for among one's own. */
async function rowsOf(stored: string, mark: string, me: Person) {
  const [table = '', column = ''] = stored.split('.')
  const [type] = await operate<{ isNumber: boolean }>(
    `select data_type ~ 'int|num|real|double' as "isNumber" from information_schema.columns
     where table_name = $1 and column_name = $2`,
    [table, column],
  )
  if (!type) throw new Error(`There is no ${stored}`)
  const find = type.isNumber ? `user_id = $1 and ${column} >= ${FIRST_AMOUNT}` : `${column} like '%' || $1 || '%'`
  const wordOf = (row: Record<string, unknown>) =>
    type.isNumber
      ? WORDS[Number(row[column]) - FIRST_AMOUNT]
      : new RegExp(`${mark} (\\w+)`).exec(String(row[column]))?.[1]
  const read = () => operate(`select * from ${table} where ${find}`, [type.isNumber ? me.id : mark])
  return {
    column,
    valueOf: (word: string) => (type.isNumber ? FIRST_AMOUNT + WORDS.indexOf(word) : `${mark} ${word}`),
    words: async () => (await read()).map(wordOf).sort().join(' and '),
    find: async (word: string) => (await read()).find((row) => wordOf(row) === word),
    change: (row: Record<string, unknown>, sql: string, values: unknown[] = []) => {
      const key = 'id' in row ? 'id' : column
      return operate(`${sql.replace('$table', table)} where ${key} = $1`, [row[key], ...values])
    },
  }
}

let everybody: Promise<Person[]> | undefined
function others() {
  everybody ??= Promise.all(['Other', 'Stranger'].map((name) => newPerson(undefined, name)))
  return everybody as Promise<[Person, Person]>
}

async function play({ make, again, before, shut, stored, ...trial }: AnyTrial) {
  const change = again === 'over' ? make : trial.change
  const beside: Record<string, unknown> = trial.beside ?? {}
  const [me, [other, stranger]] = await Promise.all([newPerson(undefined, 'Me'), others()])
  const people = { me, other, today: isoDay(new Date()) }
  const at = (await before?.(people)) ?? null
  // With a letter that no number holds: other tests' long texts count up to 300,000.
  const mark = `x${uuidv4().slice(0, 6)}`
  const rows = await rowsOf(stored, mark, me)
  const known: never[] = []
  const knows = (word: string) => known.push({ [rows.column]: rows.valueOf(word) } as never)
  const knownRow = (seen: Record<string, unknown> | undefined) =>
    known.push({ [rows.column]: seen?.[rows.column] } as never)
  const press = (word: string, { id: uid } = me) => {
    const amount = FIRST_AMOUNT + WORDS.indexOf(word)
    const seen = known.slice()
    knows(word)
    return { uid, words: `${mark} ${word}`, amount, today: people.today, at, seen }
  }

  const happened: string[] = []
  const wanted: string[] = []
  const see = (when: string, seen: unknown, right: unknown) => {
    happened.push(`${when}: ${seen}`)
    wanted.push(`${when}: ${right}`)
  }
  const expectThat = async (when: string, right: 'done' | 'refused', write: Promise<unknown>, words: string[]) => {
    see(when, await outcomeOf(write), right)
    see('  then there is', await rows.words(), [...words].sort().join(' and '))
  }

  const makes = (id: string, word: string, loses = false) => as(me, () => make({ ...press(word), id }), loses)
  const id = uuidv4()
  const outcome = again === 'none' ? 'refused' : 'done'
  const there = { none: ['one'], another: ['one', 'two'], same: ['two'], over: ['two'] }[again ?? 'same']
  // Some look whether it has arrived all the same.
  const isTold = (await outcomeOf(makes(id, 'one', true))) === 'done'
  if (isTold) see('told that it is done, there is', await rows.words(), 'one')
  await expectThat('one presses again with other words', outcome, makes(id, 'two'), there)
  await expectThat('and once more', outcome, makes(id, 'two'), there)

  const isLine = !again || again === 'another'
  const left = [...there.filter((word) => word !== 'two'), ...(isLine ? ['eleven', 'twelve'] : [])]
  if (isLine) {
    const next = uuidv4()
    await outcomeOf(makes(next, 'eleven', true))
    hasRead(stored.split('.')[0] ?? '')
    const seen = 'the next answer gets lost, one sees the row and writes on'
    await expectThat(seen, 'done', makes(next, 'twelve'), [...left, 'two'])
  }

  const row = await rows.find('two')
  const changes = (word: string, who = me, loses = false) =>
    as(who, async () => change?.({ ...press(word, who), id, row: row as never }), loses)
  if (change && row) {
    const columns = Object.keys(beside)
    const sets = columns.map((column, n) => `${column} = $${n + 2}`)
    if (columns.length > 0) await rows.change(row, `update $table set ${sets}`, Object.values(beside))
    await changes('three', me, true)
    await expectThat("a change's answer gets lost, and it is changed again", 'done', changes('four'), [...left, 'four'])
    const now = await rows.find('four')
    for (const [column, theirs] of Object.entries(beside)) see(`another phone's ${column}`, now?.[column], theirs)
    await rows.change(now ?? row, `update $table set ${rows.column} = $2`, [rows.valueOf('nine')])
    const other = 'another phone has changed the same'
    if (trial.meanwhile === 'last') await expectThat(other, 'done', changes('ten'), [...left, 'ten'])
    else await expectThat(other, trial.meanwhile ? 'done' : 'refused', changes('ten'), [...left, 'nine'])
    if (trial.meanwhile === 'both') {
      const both = await rows.find('nine')
      see('with the words from here', String(both?.[rows.column]).includes(`${rows.valueOf('ten')}`), true)
      knownRow(both)
    }
    knows('nine')
    await expectThat('which one has seen by now', 'done', changes('four'), [...left, 'four'])
    // A day's row is everybody's own, unless it hangs on something that isn't.
    if (again !== 'over' || shut)
      await expectThat('a stranger changes it', 'refused', changes('five', stranger), [...left, 'four'])
  }
  if (shut) {
    await shut(people, at as never)
    const stays = (await rows.words()).split(' and ').filter(Boolean)
    const makesNew = as(me, () => make({ ...press('six'), id: uuidv4() }))
    await expectThat('one was removed, and makes another', 'refused', makesNew, stays)
    if (change) await expectThat('and changes it', 'refused', changes('seven'), stays)
  } else if (change && row) {
    await rows.change(row, 'delete from $table')
    if (again === 'over') await expectThat('another phone has deleted it', 'done', changes('eight'), ['eight'])
    else await expectThat('another phone has deleted it', 'refused', changes('eight'), left)
  }
  expect(happened).toEqual(wanted)
}

const SIDE_BY_SIDE = 8
const played = new Map<AnyTrial, Promise<unknown>>()

const tablesOf = ({ stored, reads = [] }: AnyTrial): string[] => [stored.split('.')[0] ?? '', ...reads]

/** Tables whose trials follow one another: each minds who reads its own. */
function tablesTogether(): string[][] {
  let groups: string[][] = []
  for (const [, , trial] of trials) {
    const tables = tablesOf(trial)
    const isApart = (group: string[]) => !group.some((table) => tables.includes(table))
    groups = [...groups.filter(isApart), [...tables, ...groups.filter((group) => !isApart(group)).flat()]]
  }
  return groups
}

/** With the first one that is waited for, all begin. */
function begin() {
  if (played.size > 0) return
  const turns: Promise<unknown>[] = []
  const groups = tablesTogether()
  for (const [, , trial] of trials) {
    const turn = groups.findIndex((group) => group.includes(tablesOf(trial)[0] ?? '')) % SIDE_BY_SIDE
    const playing = Promise.resolve(turns[turn]).then(() => play(trial))
    played.set(trial, playing)
    turns[turn] = playing.catch(() => {})
  }
}

test.each(trials)('%s: %s', async (_feature, _stored, trial) => {
  begin()
  await played.get(trial)
})
