import { newPerson, type Person } from '../testing'

let me: Person
let stranger: Person

beforeAll(async () => {
  ;[me, stranger] = await Promise.all([newPerson(), newPerson()])
})

/** A workout with one exercise, and what its sets lifted. */
async function lift({ client }: Person, name: string, weights: number[], more: object = {}) {
  const day = { local_date: '2026-03-02', kind: 'gym' }
  const { data: session } = await client.from('activity_sessions').insert(day).select('id').single()
  const row = { session_id: session?.id, name }
  const { data: exercise } = await client.from('activity_exercises').insert(row).select('id, name_key').single()
  const sets = weights.map((weight_kg, at) => {
    return { exercise_id: exercise?.id, set_number: at + 1, reps: 5, weight_kg, ...more }
  })
  expect((await client.from('activity_sets').insert(sets)).error).toBeNull()
  return exercise?.name_key
}

const history = async ({ client }: Person, _name: string, _limit = 8) =>
  (await client.rpc('exercise_history', { _name, _limit })).data?.map((row: { best_weight: number }) => row.best_weight)

test("an exercise's history is found however it was written, in every alphabet, and by its owner alone", async () => {
  expect(await lift(me, 'Приседания', [60, 80])).toBe('приседания')
  expect(await lift(me, 'Жим лёжа', [40])).toBe('жим лёжа')
  expect(await lift(me, ' BANKDRÜCKEN-(eng)', [50])).toBe('bankdrücken eng')
  expect(await lift(me, '!!!', [10])).toBeNull()
  expect(await history(me, 'ПРИСЕДАНИЯ!')).toEqual([80])
  expect(await history(me, 'Bankdrücken eng')).toEqual([50])
  expect([await history(me, '!!!'), await history(me, '')]).toEqual([[], []])

  expect(await history(stranger, 'Приседания')).toEqual([])
  await lift(stranger, 'Приседания', [20])
  expect([await history(stranger, 'Приседания'), await history(me, 'Приседания')]).toEqual([[20], [80]])
})

test('the newest loggings come first, and warm-ups make none', async () => {
  await lift(me, 'Row', [30])
  await lift(me, 'Row', [35])
  await lift(me, 'Row', [90], { is_warmup: true })
  await lift(me, 'Row', [])
  expect([await history(me, 'row', 2), await history(me, 'row', 1)]).toEqual([[35, 30], [35]])
  // The best of all times lies behind them.
  await lift(me, 'Row', [20])
  expect((await me.client.rpc('exercise_history', { _name: 'row', _limit: 1 })).data).toMatchObject([
    { best_weight: 20, ever_weight: 35 },
  ])
  await lift(me, 'Plank', [0], { reps: null, duration_s: 75 })
  expect((await me.client.rpc('exercise_history', { _name: 'plank' })).data).toMatchObject([
    { best_reps: 0, best_seconds: 75 },
  ])
})
