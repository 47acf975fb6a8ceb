import { type Failure, noteMissing, noteOnce, isMissing as usual } from './missing'
import { isMissingSchema as growth } from './missing-growth'

const cases: [name: string, error: Failure, usual: boolean, growth: boolean][] = [
  ['no error', null, false, false],
  ['an empty error', {}, false, false],
  ['a missing table', { code: 'PGRST205' }, true, true],
  ['a missing procedure', { code: '42883' }, true, false],
  ['a missing relationship', { code: 'PGRST200' }, true, false],
  ['words about the schema', { message: 'not in the Schema Cache' }, true, true],
  ['words about a function', { code: '', message: 'Could not find the function f' }, true, false],
  ['words about something else', { message: 'Could not find the thing' }, true, false],
  [
    'a server that starts anew',
    { code: 'PGRST002', message: 'Could not query the database for the schema cache. Retrying.' },
    false,
    false,
  ],
  ['a duplicate', { code: '23505', message: 'duplicate key value' }, false, false],
  ['a refusal', { code: '42501', message: 'permission denied' }, false, false],
]

test.each(cases)('%s', (_name, error, ...expected) => {
  expect([usual(error), growth(error)]).toEqual(expected)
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
