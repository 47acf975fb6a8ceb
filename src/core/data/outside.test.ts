import { createServer, type ServerResponse } from 'node:http'
import type { AddressInfo } from 'node:net'
import { getJson } from './outside'

const ANSWERS: Record<string, (answer: ServerResponse) => void> = {
  '/found': (answer) => answer.end('{"products":[]}'),
  '/refused': (answer) => answer.writeHead(429).end('{"error":"slow down"}'),
  '/words': (answer) => answer.end('<h1>Back soon</h1>'),
  '/halting': (answer) => answer.write('{"products":'),
}

const server = createServer(({ url = '' }, answer) => ANSWERS[url]?.(answer))
beforeAll(() => new Promise<void>((done) => server.listen(0, '127.0.0.1', done)))
afterAll(() => {
  server.closeAllConnections()
  server.close()
})

test('only JSON that comes in time is an answer', async () => {
  const ask = (path: string) =>
    getJson(`http://127.0.0.1:${(server.address() as AddressInfo).port}${path}`, { within: 1500 })
  const answers = Object.keys(ANSWERS).map(ask)
  expect(await Promise.all(answers)).toEqual([{ products: [] }, null, null, null])
  expect(await getJson('http://127.0.0.1:1/')).toBeNull()
})
