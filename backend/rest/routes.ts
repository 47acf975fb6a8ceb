import type { Db } from '../db.ts'
import { type Answer, type Call, type Context, Refusal, type Route } from '../http.ts'
import { type Catalogue, type Procedure, type Relation, readCatalogue } from './catalogue.ts'
import { refusedBy, unknown } from './errors.ts'
import { parseQuery, type Query, split } from './parse.ts'
import {
  callStatement,
  deleteStatement,
  insertStatement,
  type Payload,
  type Ready,
  readStatement,
  updateStatement,
  type Wish,
} from './statements.ts'

export const restRoutes: Route[] = [
  { method: '*', prefix: '/rest/v1/rpc/', handle: answered(handleProcedure) },
  { method: '*', prefix: '/rest/v1/', handle: answered(handleTable) },
]

type Result = { body: string | null; rows: number; total: number | null }

const catalogues = new WeakMap<Db, Promise<Catalogue>>()

/** The schema doesn't change while the process runs. */
export function catalogueOf(db: Db): Promise<Catalogue> {
  const known = catalogues.get(db) ?? readCatalogue(db)
  catalogues.set(db, known)
  return known
}

function answered(handle: (call: Call, ctx: Context) => Promise<Answer>): Route['handle'] {
  return (call, ctx) => {
    const schema = call.headers['accept-profile'] ?? call.headers['content-profile'] ?? 'public'
    if (schema !== 'public') throw unknown(406, 'PGRST106', `Invalid schema: ${schema}`)
    return handle(call, ctx).catch((error) => refusedBy(error, call.claims.role))
  }
}

async function handleTable(call: Call, { db }: Context): Promise<Answer> {
  const catalogue = await catalogueOf(db)
  const name = decodeURIComponent(call.path.slice('/rest/v1/'.length))
  const relation = catalogue.relations.get(name)
  if (!relation) throw unknown(404, 'PGRST205', `Could not find the table 'public.${name}' in the schema cache`)
  const query = parseQuery(call.query)
  const prefer = preferences(call)

  if (call.method === 'GET' || call.method === 'HEAD') {
    ranged(query, call)
    const wish = { rows: call.method === 'GET', total: prefer.count === 'exact' }
    return run(db, call, query, wish, readStatement(catalogue, relation, query, wish), 200)
  }
  const wish = { rows: prefer.return === 'representation', total: prefer.count === 'exact' }
  if (call.method === 'DELETE') {
    return run(db, call, query, wish, deleteStatement(catalogue, relation, query, wish), wish.rows ? 200 : 204)
  }
  const payload = await sent(call, relation, prefer.missing === 'default')
  if (payload.json === '[]') return { status: 201, body: '[]' }
  if (call.method === 'PATCH') {
    if (payload.columns.length === 0) return { status: wish.rows ? 200 : 204, ...(wish.rows && { body: '[]' }) }
    return run(db, call, query, wish, updateStatement(catalogue, relation, query, payload, wish), wish.rows ? 200 : 204)
  }
  if (call.method !== 'POST') throw unknown(405, 'PGRST117', `Unsupported HTTP method: ${call.method}`)
  const conflict = prefer.resolution
    ? { columns: conflictTarget(call, relation), ignore: prefer.resolution === 'ignore-duplicates' }
    : null
  return run(db, call, query, wish, insertStatement(catalogue, relation, query, payload, conflict, wish), 201)
}

async function handleProcedure(call: Call, { db }: Context): Promise<Answer> {
  const catalogue = await catalogueOf(db)
  const name = decodeURIComponent(call.path.slice('/rest/v1/rpc/'.length))
  const all = catalogue.procedures.get(name) ?? []
  const isPost = call.method === 'POST'
  if (!isPost && call.method !== 'GET' && call.method !== 'HEAD') {
    throw unknown(405, 'PGRST101', `Cannot use the ${call.method} method on RPC`)
  }
  const known = new Set(all.flatMap((procedure) => procedure.args.map((arg) => arg.name)))
  const args = isPost
    ? ((await call.json()) ?? {})
    : Object.fromEntries([...call.query].filter((entry) => known.has(entry[0]) || isArgument(entry)))
  if (typeof args !== 'object' || Array.isArray(args)) throw unknown(400, 'PGRST102', 'Arguments come as an object')
  const names = Object.keys(args)
  const procedure = all.find((p) => fits(p, names))
  if (!procedure) {
    const given = names.length > 0 ? `(${names.sort().join(', ')})` : ' without parameters'
    throw unknown(404, 'PGRST202', `Could not find the function public.${name}${given} in the schema cache`)
  }
  const query = parseQuery(call.query, isPost ? undefined : new Set(names))
  if (!isPost) ranged(query, call)
  const prefer = preferences(call)
  const wish = { rows: call.method !== 'HEAD' && prefer.return !== 'minimal', total: prefer.count === 'exact' }
  const json = isPost ? (await call.body()).toString() || '{}' : JSON.stringify(args)
  const payload: Payload = { json, columns: names, missing: 'null' }
  const ready = callStatement(catalogue, procedure, query, payload, wish)
  const isOne = !procedure.isSet && procedure.returns !== 'void'
  return run(db, call, query, wish, ready, procedure.returns === 'void' ? 204 : 200, isOne)
}

async function run(
  db: Db,
  call: Call,
  query: Query,
  wish: Wish,
  { sql, params }: Ready,
  status: number,
  isOne = false,
): Promise<Answer> {
  const single = isOne || /vnd\.pgrst\.object\+json/.test(call.headers.accept ?? '')
  const result = await db.as(call.claims, async (tx) => {
    // The hosted platform calls it likewise.
    await tx.exec('select private.refuse_ended_session()')
    const [{ body, ...row }] = (await tx.query<Result>(sql, params)) as [Result]
    // Within the transaction, so that a write of more than the one row expected is undone.
    if (single && wish.rows && row.rows !== 1) throw notSingle(row.rows)
    if (body === null) throw unknown(400, '54000', 'The answer is too large: ask for fewer rows')
    return { ...row, body }
  })
  const from = query.offset ?? 0
  if (result.total !== null && from > result.total) {
    const details = `An offset of ${from} was requested, but there are only ${result.total} rows.`
    throw new Refusal(416, { code: 'PGRST103', message: 'Requested range not satisfiable', details, hint: null })
  }
  const range = result.rows > 0 ? `${from}-${from + result.rows - 1}` : '*'
  const isPart = status === 200 && result.total !== null && result.rows < result.total
  return {
    status: isPart ? 206 : status,
    headers: {
      'content-range': `${range}/${result.total ?? '*'}`,
      ...(wish.rows && status !== 204 && { 'content-type': 'application/json; charset=utf-8' }),
    },
    // The one row stands within the brackets of a list.
    body: wish.rows && status !== 204 ? (single ? result.body.slice(1, -1) : result.body) : null,
  }
}

function notSingle(rows: number): Refusal {
  const details = `The result contains ${rows} rows`
  const message = 'Cannot coerce the result to a single JSON object'
  return new Refusal(406, { code: 'PGRST116', message, details, hint: null })
}

async function sent(call: Call, relation: Relation, fillMissing: boolean): Promise<Payload> {
  const body = await call.json()
  if (body === null || typeof body !== 'object') throw unknown(400, 'PGRST102', 'Empty or invalid json')
  const text = (await call.body()).toString()
  const isUpdate = call.method === 'PATCH'
  if (isUpdate && Array.isArray(body)) throw unknown(400, 'PGRST102', 'An update takes one object')
  const listed = call.query.get('columns')
  const columns = listed
    ? split(listed).map((name) => name.replace(/^"(.*)"$/, '$1'))
    : Object.keys((Array.isArray(body) ? body[0] : body) ?? {})
  const stranger = columns.find((name) => !relation.columns.some((column) => column.name === name))
  if (stranger !== undefined) {
    const message = `Could not find the '${stranger}' column of '${relation.name}' in the schema cache`
    throw unknown(400, 'PGRST204', message)
  }
  const json = isUpdate || Array.isArray(body) ? text : `[${text}]`
  return { json, columns, missing: fillMissing ? 'default' : 'null' }
}

function conflictTarget(call: Call, relation: Relation): string[] {
  const named = call.query.get('on_conflict')
  if (!named) return (relation.hasPrimaryKey && relation.keys[0]) || []
  const columns = split(named).map((name) => name.replace(/^"(.*)"$/, '$1'))
  const stranger = columns.find((name) => !relation.columns.some((column) => column.name === name))
  if (stranger === undefined) return columns
  throw unknown(400, '42703', `column "${stranger}" does not exist`)
}

function fits(procedure: Procedure, names: string[]): boolean {
  return (
    names.every((name) => procedure.args.some((arg) => arg.name === name)) &&
    procedure.args.every((arg) => arg.optional || names.includes(arg.name))
  )
}

/** In a GET, whatever isn't a filter or the like is an argument: an unknown one must not be passed over. */
function isArgument([key, value]: [string, string]): boolean {
  return !/(^|\.)(select|order|limit|offset|and|or)$/.test(key) && !/^(not\.)?[a-z]+(\(\w+\))?\./.test(value)
}

function preferences(call: Call): Record<string, string | undefined> {
  const words = (call.headers.prefer ?? '').split(',').map((word) => word.trim().split('='))
  return Object.fromEntries(words)
}

/** "Range: 0-9" asks for the same as a limit and an offset, which hold over it. */
function ranged(query: Query, call: Call): void {
  const found = /^(\d+)-(\d*)$/.exec(call.headers.range ?? '')
  if (!found || query.limit !== undefined || query.offset !== undefined) return
  query.offset = Number(found[1])
  if (found[2]) query.limit = Number(found[2]) - query.offset + 1
}
