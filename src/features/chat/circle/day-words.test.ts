import { foldedLine } from './day-words'

const day = (done: number, answered: boolean, name: string | null = 'Walk') => ({
  kind: 'general' as const,
  habit: name ? { id: 'h', name } : null,
  done: Array.from({ length: done }, (_, n) => `p${n}`),
  answered,
})

test.each([
  [day(2, true), 4, 'Walk · 2 of 4 today'],
  // Two have left since.
  [day(5, false), 3, 'Walk · 3 of 3 today · question waiting'],
  [day(2, true), 0, 'Walk · 2 done today'],
  [day(0, true, null), 4, "Today's question answered"],
  [day(0, false, null), 4, "Today's question is waiting for you"],
])('%j of %i members reads "%s"', (today, members, line) => {
  const there = Array.from({ length: members }, (_, n) => ({ id: `p${n}` }))
  expect(foldedLine(today, there, "Today's question")).toBe(line)
})
