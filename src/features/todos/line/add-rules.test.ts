import { changed, EMPTY_LINE, readAdd, type TodoAddLine, typed } from './add-rules'

const TODAY = '2025-03-05'
const NOW = new Date(2025, 2, 5, 10)
const ALL = 'call ammi tomorrow 6pm'

const read = (line: Partial<TodoAddLine>) => {
  const { words, dueOn, dueTime, remind } = readAdd({ ...EMPTY_LINE, ...line }, NOW, TODAY)
  return [words.title, dueOn, dueTime, remind]
}

test.each<[Partial<TodoAddLine>, ReturnType<typeof read>]>([
  [{ title: ALL }, ['call ammi', '2025-03-06', '18:00', true]],
  [{ title: ALL, skipDate: true, skipTime: true }, [ALL, null, null, false]],
  // What was chosen goes before the words, which are read out of the title all the same.
  [{ title: ALL, dueOn: null }, ['call ammi', null, null, false]],
  [{ title: ALL, dueOn: '2025-03-09' }, ['call ammi', '2025-03-09', '18:00', true]],
  [{ title: ALL, dueTime: '09:00' }, ['call ammi', '2025-03-06', '09:00', false]],
  [{ title: ALL, dueTime: null, remind: true }, ['call ammi', '2025-03-06', null, false]],
  [{ title: ALL, remind: false }, ['call ammi', '2025-03-06', '18:00', false]],
  // A draft of another day.
  [{ title: 'milk', dueOn: '2025-03-01' }, ['milk', TODAY, null, false]],
  [{ title: 'milk', dueOn: 'soon' }, ['milk', null, null, false]],
])('%j adds %j', (line, due) => {
  expect(read(line)).toEqual(due)
})

test('words that name another day or time decide again, and other words leave what was chosen', () => {
  const line = { ...EMPTY_LINE, title: 'milk', dueOn: '2025-03-09', dueTime: '09:00', remind: true }
  const after = (title: string) => {
    const { dueOn, dueTime, remind } = { ...line, ...typed(line, title, NOW) }
    return [dueOn, dueTime, remind]
  }
  expect(after('milk and eggs')).toEqual(['2025-03-09', '09:00', true])
  expect(after('milk friday')).toEqual([undefined, '09:00', true])
  expect(after('milk 5pm')).toEqual(['2025-03-09', undefined, undefined])
})

test('an emptied line reads its next words anew, for the day that was chosen', () => {
  const line = { ...EMPTY_LINE, title: ALL, skipDate: true, skipTime: true, billKept: true, dueOn: TODAY }
  expect({ ...line, ...changed(line, { title: ' ' }) }).toEqual({ ...EMPTY_LINE, title: ' ', dueOn: TODAY })
  // Nothing is left that would count as unsaved.
  const unchosen = { ...EMPTY_LINE, dueOn: TODAY, dueTime: '09:00', remind: true }
  expect({ ...unchosen, ...changed(unchosen, { dueOn: null }) }).toEqual(EMPTY_LINE)
})
