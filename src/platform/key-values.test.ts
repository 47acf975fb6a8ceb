import { keyValues } from './key-values'

let connection: IDBDatabase
const open = indexedDB.open.bind(indexedDB)
const opening = jest.spyOn(indexedDB, 'open').mockImplementation((...which) => {
  const request = open(...which)
  request.addEventListener('success', () => {
    connection = request.result
  })
  return request
})

test('a page that was cut off from its store goes on, with what was under way', async () => {
  await keyValues.set('a', 'kept')
  connection.close()
  expect(await keyValues.get('a')).toBe('kept')

  const commit = jest.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
    this.abort()
  })
  await Promise.all([keyValues.set('a', 'newer'), keyValues.set('b', 'too')])
  commit.mockRestore()
  expect(await Promise.all([keyValues.get('a'), keyValues.get('b')])).toEqual(['newer', 'too'])
})

test('a store that stays broken is tried once more, and then says why', async () => {
  const step = jest.spyOn(Object.getPrototypeOf(connection), 'transaction').mockImplementation(() => {
    throw new DOMException('Connection to Indexed Database server lost', 'UnknownError')
  })
  opening.mockClear()
  await expect(keyValues.set('a', 'lost')).rejects.toThrow('server lost')
  expect([step.mock.calls.length, opening.mock.calls.length]).toEqual([2, 1])
  step.mockRestore()
  expect(await keyValues.get('a')).toBe('newer')
})

test('where there is no room, nothing runs twice', async () => {
  const step = jest.spyOn(IDBObjectStore.prototype, 'put').mockImplementation(() => {
    throw new DOMException('The disk is full', 'QuotaExceededError')
  })
  opening.mockClear()
  await expect(keyValues.set('a', 'lost')).rejects.toThrow('full')
  expect([step.mock.calls.length, opening.mock.calls.length]).toEqual([1, 0])
  step.mockRestore()
})
