import { keyValues } from './key-values'

let connection: IDBDatabase
const open = indexedDB.open.bind(indexedDB)
const answering: typeof open = (...which) => {
  const request = open(...which)
  request.addEventListener('success', () => {
    connection = request.result
  })
  return request
}
const opening = jest.spyOn(indexedDB, 'open').mockImplementation(answering)

test('a page that was cut off from its store goes on, with what was under way', async () => {
  await keyValues.set('a', 'kept')
  connection.close()
  expect(await keyValues.get('a')).toBe('kept')

  const commit = jest.spyOn(IDBTransaction.prototype, 'commit').mockImplementationOnce(function (this: IDBTransaction) {
    this.abort()
  })
  const older = keyValues.setMany([
    ['a', 'older'],
    ['b', 'too'],
  ])
  await Promise.all([older, keyValues.set('a', 'newer')])
  commit.mockRestore()
  expect(await Promise.all([keyValues.get('a'), keyValues.get('b')])).toEqual(['newer', 'too'])
})

const wait = async (ms: number) => {
  jest.useFakeTimers({ doNotFake: ['setImmediate', 'queueMicrotask'] })
  const found = keyValues.get('a')
  await jest.advanceTimersByTimeAsync(ms)
  jest.useRealTimers()
  return { found }
}

test('a store that gives no answer at first is asked again, and a slow one is waited for', async () => {
  connection.close()
  opening.mockReturnValueOnce({} as IDBOpenDBRequest)
  expect(await (await wait(5000)).found).toBe('newer')

  connection.close()
  const [slow, asked] = [{} as IDBOpenDBRequest, {} as IDBOpenDBRequest]
  opening.mockReturnValue(asked).mockReturnValueOnce(slow)
  const { found } = await wait(60_000)
  opening.mockImplementation(answering)
  const answer = answering('wendlow', 1)
  answer.onsuccess = (event) => Object.assign(slow, { result: answer.result }).onsuccess?.(event)
  expect(await found).toBe('newer')
  const late = { close: jest.fn() }
  Object.assign(asked, { result: late }).onsuccess?.(new Event('success'))
  expect(late.close).toHaveBeenCalled()
})

test('a store that fails for a moment, as it may when the app is opened, is asked again', async () => {
  connection.close()
  const begun = Date.now()
  opening.mockImplementation((...which) => {
    if (Date.now() < begun + 200) throw new DOMException('Internal error', 'UnknownError')
    return answering(...which)
  })
  expect(await keyValues.get('a')).toBe('newer')
  opening.mockImplementation(answering)
})

test('a store that stays broken says why, and works again once it is mended', async () => {
  const step = jest.spyOn(Object.getPrototypeOf(connection), 'transaction').mockImplementation(() => {
    throw new DOMException('Connection to Indexed Database server lost', 'UnknownError')
  })
  await expect(keyValues.set('a', 'lost')).rejects.toThrow('server lost')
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

test('where the whole page finds its store no more, a frame in it does', async () => {
  // It takes a while, and a frame that was taken away never answers.
  const createElement = () => {
    let isGone = false
    const slowly: typeof open = (...which) => {
      const asked = {} as IDBOpenDBRequest
      setTimeout(() => {
        const answer = open(...which)
        answer.onsuccess = (event) => !isGone && Object.assign(asked, { result: answer.result }).onsuccess?.(event)
      }, 6000)
      return asked
    }
    return { contentWindow: { indexedDB: { open: slowly } }, remove: () => (isGone = true) }
  }
  Object.assign(globalThis, { document: { createElement, body: { append: () => {} } } })
  connection.close()
  opening.mockImplementation(() => {
    throw new DOMException('Connection to Indexed Database server lost', 'UnknownError')
  })
  expect(await (await wait(7000)).found).toBe('newer')
  await keyValues.set('a', 'newest')
  expect(await keyValues.get('a')).toBe('newest')
})
