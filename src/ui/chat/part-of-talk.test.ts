import { around, holds, type Part, partAt, whole } from './part-of-talk'
import { pulled } from './pulled'

const talk = (many: number) => Array.from({ length: many }, (_, at) => ({ id: `${at}` }))
const ends = (all: { id: string }[], part: Part) => {
  const { rows } = around(all, part)
  return [Number(rows[0]?.id), Number(rows.at(-1)?.id)]
}

test('a long talk is shown in parts that overlap, back to its beginning and on to its end', () => {
  const all = talk(4500)
  expect(ends(all, whole)).toEqual([2500, 4499])
  let part = around(all, whole).older
  for (const reached of [
    [1500, 3499],
    [500, 2499],
    [0, 1999],
  ]) {
    expect(part && ends(all, part)).toEqual(reached)
    part = part && around(all, part).older
  }
  expect(part).toBe(null)

  let shown = around(all, partAt(all, '10'))
  expect(holds(shown, '10')).toBe(true)
  for (let steps = 0; shown.newer && steps < 9; steps++) {
    const last = shown.rows.at(-1)?.id ?? ''
    shown = around(all, shown.newer)
    expect(holds(shown, last)).toBe(true)
  }
  expect(shown).toMatchObject({ hasNewer: false, newer: null })
})

test('around a row that is deleted the others stay, also when more has come since', () => {
  const all = talk(4500)
  const part = partAt(all, '2000')
  expect(ends(all, part)).toEqual([1000, 2999])
  const later = [...all, ...talk(4503).slice(4500)].filter(({ id }) => id !== '2000')
  expect(ends(later, part)).toEqual([1002, 3002])
})

test('a message follows the finger up to where letting go answers it, and then pulls back', () => {
  expect([-20, 40, 52, 60].map(pulled)).toEqual([0, 40, 52, 53.76])
})
