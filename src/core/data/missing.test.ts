import type { Failure } from './missing'
import { isMissingSchema as circles, noteMissing } from './missing-circles'
import { isMissing as day } from './missing-day'
import { isMissingSchema as growth, noteOnce } from './missing-growth'

const cases: [name: string, error: Failure, circles: boolean, growth: boolean, day: boolean][] = [
  ['no error', null, false, false, false],
  ['an empty error', {}, false, false, false],
  ['a missing table', { code: 'PGRST205' }, true, true, true],
  ['a missing procedure', { code: '42883' }, true, false, true],
  ['a missing relationship', { code: 'PGRST200' }, false, false, true],
  ['words about the schema', { message: 'not in the Schema Cache' }, true, true, true],
  ['words about a function', { code: '', message: 'Could not find the function f' }, true, false, true],
  ['words about something else', { message: 'Could not find the thing' }, false, false, true],
  ['a duplicate', { code: '23505', message: 'duplicate key value' }, false, false, false],
  ['a refusal', { code: '42501', message: 'permission denied' }, false, false, false],
]

test.each(cases)('%s', (_name, error, ...expected) => {
  expect([circles(error), growth(error), day(error)]).toEqual(expected)
})

test('a hidden feature is logged once a run', () => {
  const log = jest.spyOn(console, 'info').mockImplementation(() => {})
  for (const name of ['communities', 'communities', 'staff roles']) noteMissing(name)
  for (const key of ['a', 'a']) noteOnce(key, '[growth] a')
  expect(log.mock.calls.flat()).toEqual([
    '[circles] communities not available on this database yet, hiding it',
    '[circles] staff roles not available on this database yet, hiding it',
    '[growth] a',
  ])
  log.mockRestore()
})
