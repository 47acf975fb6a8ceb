/*
 * Checks that personal tables are closed to everybody but the owner. One row per table is put in
 * through Ann's client, then Eve tries to read, change, delete and forge each of them, and to
 * attach rows of her own to Ann's. All tests share those rows, and the last one deletes Ann's
 * account, so it has to stay last.
 */
import { randomUUID } from 'node:crypto'
import { newPerson, operate, type Person } from '../testing'

// Tables whose rows nobody but their owner may see or touch, each with a row of Ann's.

const now = '2026-03-01T10:00:00Z'
const day = '2026-03-01'
/**
 * Made up front, so that rows can name their parents within the list and the later tests can aim
 * at the same ones.
 */
const [session, exercise, page, rent, committee, book] = Array.from({ length: 6 }, () => randomUUID())

/**
 * Rows go in from top to bottom, so a parent has to stand above what refers to it: session,
 * exercise, set. The third entry names the owner column where it isn't `user_id`. No row states
 * its owner.
 */
const ROWS: [table: string, row: Record<string, unknown>, owner?: string][] = [
  ['health_metrics', { date: day, metric_type: 'weight_kg', value: 70 }],
  ['health_goals', { steps_goal: 8000 }],
  ['body_profile', { height_cm: 170 }],
  ['body_prefs', { show_calories: false }],
  ['water_logs', { local_date: day, ml: 250 }],
  ['sleep_logs', { bed_at: now }],
  ['fasts', { started_at: now }],
  ['step_rest_days', { on_date: day }],
  ['activity_sessions', { id: session, local_date: day, kind: 'gym' }],
  ['activity_exercises', { id: exercise, session_id: session, name: 'Squat' }],
  ['activity_sets', { exercise_id: exercise, set_number: 1, reps: 5 }],
  ['food_logs', { local_date: day, meal: 'lunch', name: 'Soup' }],
  ['food_favourites', { fav_key: 'name:soup|', name: 'Soup' }],
  ['my_foods', { name: 'Soup' }],
  ['todos', { title: 'Call' }],
  ['skin_products', { name: 'Cream' }],
  ['skin_avoid', { word: 'parfum' }],
  ['skin_checkins', { local_date: day, feel: 3 }],
  ['library_items', { id: book, niche: 'books', title: 'Dune' }],
  ['library_events', { item_id: book, local_date: day, to_status: 'done' }],
  ['library_notes', { item_id: book, local_date: day, body: 'Sand' }],
  ['library_quotes', { item_id: book, local_date: day, body: 'Sand' }],
  ['library_moments', { item_id: book, local_date: day, kind: 'halfway' }],
  ['library_resurface', { kind: 'quote', ref_id: book }],
  ['money_prefs', { currency: 'PKR' }],
  ['money_categories', { name: 'Cats' }],
  ['money_recurring', { id: rent, amount_minor: 1, currency: 'PKR', every: 'week', weekday: 1, starts_on: day }],
  ['money_recurring_skips', { recurring_id: rent, local_date: day }],
  ['money_entries', { local_date: day, amount_minor: 1, currency: 'PKR', recurring_id: rent }],
  ['money_owe', { person: 'Ali', direction: 'lent', amount_minor: 1, currency: 'PKR', local_date: day }],
  [
    'money_committees',
    { id: committee, name: 'Ours', contribution_minor: 1, currency: 'PKR', members: 6, every: 'month', starts_on: day },
  ],
  ['money_committee_paid', { committee_id: committee, period: 1, paid_on: day }],
  ['friend_pages', { id: page, name: 'Sara' }, 'owner_id'],
  ['friend_notes', { friend_id: page, kind: 'met', local_date: day }, 'owner_id'],
  ['friend_mentions', { friend_id: page, local_date: day, source: 'day' }, 'owner_id'],
]

let ann: Person
let eve: Person

beforeAll(async () => {
  ;[ann, eve] = await Promise.all([newPerson(), newPerson()])
  // One at a time, since inserts running side by side could reach a child before its parent.
  for (const [table, row] of ROWS) {
    const { error } = await ann.client.from(table).insert(row)
    // Without this, a row that never went in would let Eve's empty results pass for the wrong
    // reason.
    if (error) throw new Error(`${table}: ${error.message}`)
  }
})

test.each(ROWS)('%s', async (table, row, owner = 'user_id') => {
  const others = eve.client.from(table)
  // No filter is needed: Eve has no rows of her own, so anything returned would be somebody
  // else's.
  expect((await others.select(owner)).data).toEqual([])
  // Rows out of reach are skipped without an error, so the proof is that none come back.
  expect((await others.update(row).eq(owner, ann.id).select(owner)).data).toEqual([])
  expect((await others.delete().eq(owner, ann.id).select(owner)).data).toEqual([])
  // An undefined id is left out of the request, so the refusal can't come from a clash with the id
  // of Ann's row.
  const forged = await others.insert({ ...row, id: undefined, [owner]: ann.id })
  expect(forged.error?.code).toBe('42501')
  // Ann's row is still there after Eve's update and delete, and it carries Ann's id although the
  // insert never gave one.
  expect((await ann.client.from(table).select(owner)).data).toEqual([{ [owner]: ann.id }])
})

test("nothing can be hung onto what is another person's", async () => {
  // These rows name no owner, so unlike the forged ones they fail on the parent they point to. The
  // code expected is that of a broken foreign key, the same as for a parent that doesn't exist.
  const hung = [
    eve.client.from('activity_exercises').insert({ session_id: session, name: 'Squat' }),
    eve.client.from('activity_sets').insert({ exercise_id: exercise, set_number: 2, reps: 5 }),
    eve.client.from('library_quotes').insert({ item_id: book, local_date: day, body: 'Sand' }),
    // Neither a conflict nor anything else tells that this rent was paid.
    eve.client.from('money_entries').insert({ local_date: day, amount_minor: 1, currency: 'PKR', recurring_id: rent }),
    eve.client.from('money_recurring_skips').insert({ recurring_id: rent, local_date: day }),
    eve.client.from('money_committee_paid').insert({ committee_id: committee, period: 1, paid_on: day }),
    eve.client.from('friend_notes').insert({ friend_id: page, kind: 'met', local_date: day }),
    eve.client.from('friend_mentions').insert({ friend_id: page, local_date: day, source: 'diary' }),
  ]
  for (const { error } of await Promise.all(hung)) expect(error?.code).toBe('23503')
})

test('everything goes with its owner', async () => {
  await operate('delete from auth.users where id = $1', [ann.id])
  // Table and column names can't be passed as parameters, so they are written into the query from
  // the fixed list above; only the id is passed.
  for (const [table, , owner = 'user_id'] of ROWS) {
    expect(await operate(`select 1 from ${table} where ${owner} = $1`, [ann.id])).toEqual([])
  }
})
