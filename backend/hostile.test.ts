import { get, type IncomingMessage, request } from 'node:http'
import { connect } from 'node:net'
import { newPerson, type Person } from './testing'

// Whatever somebody sends, everybody else goes on being answered.

let me: Person
let token: string

beforeAll(async () => {
  me = await newPerson()
  token = (await me.client.auth.getSession()).data.session?.access_token ?? ''
})

const url = process.env.BACKEND_URL ?? ''

function ask(path: string, body?: string) {
  const headers = { apikey: process.env.BACKEND_KEY ?? '', authorization: `Bearer ${token}` }
  return fetch(url + path, { method: body ? 'POST' : 'GET', body, headers })
}

const nested = (open: string, close: string) => open.repeat(20_000) + close.repeat(20_000)

const lists = (count: number) => Array.from({ length: count }, (_, at) => `a${at}:habit_logs(id)`).join()

test.each([
  ['lists within lists', '/rest/v1/habits', `{"name":${nested('[', ']')}}`, 400],
  ['a page of 60 MB', '/rest/v1/habits', `{"name":"${'a'.repeat(60_000_000)}"}`, 413],
  ['conditions within conditions', `/rest/v1/habits?and=${nested('(and', ')')}`, undefined, 400],
  [
    'tables within tables',
    `/rest/v1/habits?select=${'habit_logs(habits('.repeat(20)}id${'))'.repeat(20)}`,
    undefined,
    400,
  ],
  ['a pattern full of gaps', `/rest/v1/habits?name=like.${'*a'.repeat(20_000)}`, undefined, 400],
  ['a regular expression', '/rest/v1/habits?name=match.(.*)(.*)(.*)(.*)x', undefined, 400],
  ['tests without end', `/rest/v1/habits?or=(${'id.is.null,'.repeat(10_000)}id.is.null)`, undefined, 400],
  ['one related table after the other', `/rest/v1/habits?select=${lists(2_000)}`, undefined, 400],
  ['a text that ends early', '/rest/v1/habits?select=%22a%00b%22:id', undefined, 400],
  ['an email full of dots', '/auth/v1/otp', `{"email":"a@${'.'.repeat(1_000_000)}@"}`, 400],
  ['a folder full of slashes', '/storage/v1/object/list/avatars', `{"prefix":"a${'/'.repeat(1_000_000)}a"}`, 200],
  ['nothing where a list of files should be', '/storage/v1/object/sign/avatars', '{"expiresIn":5}', 400],
])('%s', async (_name, path, body, status) => {
  expect((await ask(path, body)).status).toBe(status)
  expect((await me.client.from('habits').select('id')).error).toBeNull()
})

test('an answer that is too large to be sent', async () => {
  await me.client.from('journal_entries').insert({ date: '2026-03-01', content: 'a'.repeat(1_000_000) })
  const columns = Array.from({ length: 51 }, (_, at) => `a${at}:content`)
  const own = `user_id=eq.${me.id}`
  expect(await (await ask(`/rest/v1/journal_entries?${own}&select=${columns}`)).json()).toMatchObject({ code: '54000' })
  expect(await (await ask(`/rest/v1/journal_entries?${own}&select=words`)).json()).toEqual([{ words: 1 }])
})

test('many long answers that nobody reads', async () => {
  await me.client.from('journal_entries').upsert({ date: '2026-03-02', content: 'a'.repeat(900_000) })
  const path = `/rest/v1/journal_entries?date=eq.2026-03-02&select=${Array.from({ length: 8 }, (_, at) => `a${at}:content`)}`
  const headers = { apikey: process.env.BACKEND_KEY, authorization: `Bearer ${token}` }
  const unread = await Promise.all(
    Array.from({ length: 26 }, () => new Promise<IncomingMessage>((done) => get(url + path, { headers }, done))),
  )
  const refused = unread.filter(({ statusCode }) => statusCode === 429).length
  for (const answer of unread) answer.destroy()
  expect([refused > 0, refused < 10]).toEqual([true, true])
  expect((await me.client.from('habits').select('id')).error).toBeNull()
})

test('an address that is none', async () => {
  const { hostname, port } = new URL(url)
  const socket = connect(Number(port), hostname)
  socket.write('GET // HTTP/1.1\r\nHost: x\r\nConnection: Upgrade\r\nUpgrade: websocket\r\n\r\n')
  await new Promise((done) => socket.once('close', done).resume())
  expect((await me.client.from('habits').select('id')).error).toBeNull()
})

test.each([
  ['example.com:54321', 421],
  ['127.0.0.1.example.com', 421],
  ['localhost:54321', 200],
  ['[::1]:54321', 200],
])('a request for %s is answered with %i', async (host, status) => {
  const answer = await new Promise<IncomingMessage>((done) => get(`${url}/mail`, { headers: { host } }, done))
  answer.resume()
  expect(answer.statusCode).toBe(status)
})

test.each([
  ['/storage/v1/object/avatars/x.png', 401],
  ['/auth/v1/token?grant_type=password', 413],
])('60 MB for %s from somebody signed out are refused before they are sent', async (path, status) => {
  const headers = { apikey: process.env.BACKEND_KEY, 'content-length': 60_000_000 }
  const sending = request(url + path, { method: 'POST', headers })
  const answer = await new Promise<IncomingMessage>((done) => {
    sending.once('response', done)
    sending.flushHeaders()
  })
  expect(answer.statusCode).toBe(status)
  sending.destroy()
})

test.each([
  ['https://example.com', null],
  ['http://localhost.example.com', null],
  ['http://localhost:8081', 'http://localhost:8081'],
])('a page of %s may read what is here: %s', async (origin, allowed) => {
  const answer = await fetch(`${url}/mail`, { headers: { origin } })
  expect(answer.headers.get('access-control-allow-origin')).toBe(allowed)
})
