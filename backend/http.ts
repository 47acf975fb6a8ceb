import { createServer, type IncomingMessage, type Server, type ServerResponse } from 'node:http'
import { isIP } from 'node:net'
import { type Claims, type Db, DISK_FULL } from './db.ts'
import { PUBLISHABLE_KEY, readToken } from './tokens.ts'
import { mayWait } from './unread.ts'

/** A request. Header names are lower case, `path` is decoded by whoever takes it apart. */
export type Call = {
  method: string
  path: string
  query: URLSearchParams
  headers: Record<string, string>
  /** What was sent, read when it is first asked for. More than `most` bytes (4 MB, unless said) are refused. */
  body: (most?: number) => Promise<Buffer>
  json: () => Promise<unknown>
  claims: Claims
  /** The address that the request came from. */
  sender: string
}

/** An object as body is sent as JSON, a text as it is. */
export type Answer = { status: number; headers?: Record<string, string>; body?: Buffer | string | object | null }

/** What every handler may use. `url` is the address under which the backend answers. */
export type Context = { db: Db; dataDir: string; url: string }

export type Route = {
  /** "GET" and the like, or "*" for all. */
  method: string
  /** The path itself, or its beginning when it ends in "/". The first route that fits takes the request. */
  prefix: string
  /** The handler looks at the token itself: one that isn't ours makes the caller anon in place of a refusal. */
  anyToken?: boolean
  handle: (call: Call, ctx: Context) => Promise<Answer>
}

/** Ends a request with this status and JSON body. */
export class Refusal extends Error {
  status: number
  body: object
  constructor(status: number, body: object) {
    super(JSON.stringify(body))
    this.status = status
    this.body = body
  }
}

const ANON: Claims = { role: 'anon' }
/** Far more than the longest page or the largest batch, and read within a moment. */
const MAX_BODY = 4 * 1024 * 1024

export function serve(routes: Route[], ctx: Context): Server {
  // Lists of ids make long addresses. A client must never meet a connection that is just being closed as idle.
  return createServer({ maxHeaderSize: 128 * 1024, keepAliveTimeout: 120_000 }, (request, response) => {
    answer(request, routes, ctx)
      .catch(failed)
      .then((result) => send(request, response, result))
      .catch((error) => {
        console.error(error)
        response.destroy()
      })
  })
}

/** A request's address; null when it is none, or holds the character that no text in the database may hold. */
export function addressOf(request: IncomingMessage): URL | null {
  const url = URL.parse(request.url ?? '/', 'http://localhost')
  return url?.href.includes('%00') ? null : url
}

/** Who a request comes from. A token that has ended is refused, so that the client renews it and asks again. */
export function claimsOf(headers: Record<string, string>, anyToken = false): Claims {
  const bearer = /^bearer +(\S+)$/i.exec(headers.authorization ?? '')?.[1]
  if (!bearer || bearer === PUBLISHABLE_KEY) {
    if (!anyToken && !bearer && headers.apikey !== PUBLISHABLE_KEY) {
      throw new Refusal(401, { message: 'No API key found in request', hint: 'Send the publishable key as `apikey`.' })
    }
    return ANON
  }
  const claims = readToken(bearer)
  if (claims) return claims
  if (anyToken) return ANON
  throw new Refusal(401, { code: 'PGRST301', message: 'JWT expired or not valid', details: null, hint: null })
}

async function answer(request: IncomingMessage, routes: Route[], ctx: Context): Promise<Answer> {
  const method = request.method ?? 'GET'
  // A website may have its own name lead to this machine, and would then read here as if it were at home.
  if (!isOurHost(request)) throw new Refusal(421, { message: 'Nothing answers under this name' })
  if (method === 'OPTIONS') return { status: 204 }
  const url = addressOf(request)
  if (!url) throw new Refusal(400, { message: 'The address is malformed' })
  const route = routes.find(
    (r) =>
      (r.method === '*' || r.method === method) &&
      (r.prefix.endsWith('/') ? url.pathname.startsWith(r.prefix) : url.pathname === r.prefix),
  )
  if (!route) throw new Refusal(404, { message: 'Nothing answers here' })
  const headers: Record<string, string> = {}
  for (const [name, value] of Object.entries(request.headers)) headers[name] = String(value)
  let read: Promise<Buffer> | undefined
  const body = (most = MAX_BODY) => {
    read ??= readBody(request, most)
    return read
  }
  const call: Call = {
    method,
    path: url.pathname,
    query: url.searchParams,
    headers,
    body,
    json: async () => parse(await body()),
    claims: claimsOf(headers, route.anyToken),
    sender: request.socket.remoteAddress ?? '',
  }
  return route.handle(call, ctx)
}

async function readBody(request: IncomingMessage, most: number): Promise<Buffer> {
  const parts: Buffer[] = []
  let size = 0
  if (Number(request.headers['content-length']) > most) throw tooLarge()
  // Whoever sends too much still hears so.
  for await (const part of request.iterator({ destroyOnReturn: false })) {
    size += part.length
    if (size > most) throw tooLarge()
    parts.push(part)
  }
  return Buffer.concat(parts)
}

const tooLarge = () => new Refusal(413, { message: 'The request is too large' })

function parse(body: Buffer): unknown {
  if (body.length === 0) return null
  try {
    if (isTooDeep(body)) throw new Error('lists within lists')
    return JSON.parse(body.toString())
  } catch {
    throw new Refusal(400, { code: 'PGRST102', message: 'Empty or invalid json', details: null, hint: null })
  }
}

const DEEPEST = 100

/** Nothing that the app sends is deeper. Whoever reads or writes it goes down list by list, until their stack ends. */
export function isTooDeep(json: Buffer): boolean {
  let depth = 0
  let inText = false
  for (let at = 0; at < json.length && depth <= DEEPEST; at++) {
    const sign = String.fromCharCode(json[at] ?? 0)
    if (sign === '"') inText = !inText
    else if (inText) at += sign === '\\' ? 1 : 0
    else if (sign === '[' || sign === '{') depth++
    else if (sign === ']' || sign === '}') depth--
  }
  return depth > DEEPEST
}

function failed(error: unknown): Answer {
  if (error instanceof Refusal) return { status: error.status, body: error.body }
  if (error instanceof URIError) return { status: 400, body: { message: 'The address is malformed' } }
  // Something that was sent can't be read as the number, date or text that it should be.
  const { code, message } = error as { code?: unknown; message?: string }
  if (/^22...$/.test(String(code))) return { status: 400, body: { code, message } }
  // As the tables say it. Whoever runs the server reads it in the terminal.
  if (code === DISK_FULL) {
    console.error(message)
    return { status: 503, body: { code, message, details: null, hint: null } }
  }
  console.error(error)
  return { status: 500, body: { code: 'XX000', message: 'Something went wrong here', details: null, hint: null } }
}

/** Whether a request names this machine, or any number: only a name can be led here by somebody else. */
export function isOurHost({ headers }: IncomingMessage): boolean {
  const name = URL.parse(`http://${headers.host}`)?.hostname ?? ''
  return name === 'localhost' || isIP(name.replace(/^\[|\]$/g, '')) !== 0
}

/** Whether an address is one of this machine's. */
export function isLocal(address: string | undefined): boolean {
  const url = URL.parse(address ?? '')
  return /^https?:$/.test(url?.protocol ?? '') && ['localhost', '127.0.0.1', '[::1]'].includes(url?.hostname ?? '')
}

const UNREAD: Answer = { status: 429, body: { message: 'Earlier answers have not been read yet' } }

function send(request: IncomingMessage, response: ServerResponse, answer: Answer): void {
  const size = typeof answer.body === 'string' || Buffer.isBuffer(answer.body) ? answer.body.length : 0
  const isRead = mayWait(response, request.headers.authorization ?? request.socket.remoteAddress ?? '', size)
  const { status, headers, body } = isRead ? answer : { ...UNREAD, headers: {} }
  const isJson = body !== null && typeof body === 'object' && !Buffer.isBuffer(body)
  response.writeHead(status, {
    // The app in a browser comes from another port. No page from elsewhere may read here: the mailed codes lie open.
    ...(isLocal(request.headers.origin) && { 'access-control-allow-origin': request.headers.origin }),
    vary: 'origin',
    'access-control-allow-methods': 'GET, HEAD, POST, PUT, PATCH, DELETE, OPTIONS',
    'access-control-allow-headers': request.headers['access-control-request-headers'] ?? '*',
    'access-control-expose-headers': '*',
    'access-control-max-age': '7200',
    ...(isJson ? { 'content-type': 'application/json; charset=utf-8' } : {}),
    ...headers,
  })
  response.end(isJson ? JSON.stringify(body) : (body ?? undefined))
  // An answer may come before the whole request was read.
  request.resume()
}
