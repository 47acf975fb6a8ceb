import { Refusal } from '../http.ts'
import {
  columnOf,
  conditions,
  param,
  quote,
  type Scope,
  type Statement,
  scopeOf,
  selectRows,
  whereSql,
} from './build.ts'
import type { Catalogue, Column, Procedure, Relation } from './catalogue.ts'
import type { Query } from './parse.ts'

/**
 * One statement that makes the whole answer. It gives one row: the JSON, or null where it is too large to be sent, how
 * many rows that is, and their total.
 */
export type Ready = { sql: string; params: unknown[] }

/** How the answer is wanted: with its rows or only their number, and with the number of all rows or without. */
export type Wish = { rows: boolean; total: boolean }

/** What is written: JSON as it was sent, and the names of the columns in it. */
export type Payload = { json: string; columns: string[]; missing: 'null' | 'default' }

export type Conflict = { columns: string[]; ignore: boolean }

/** More than the longest list that the app asks for. */
const MAX_ROWS = 10_000
/** In bytes. Years of lists fit, and everybody else waits while a longer text is being put together. */
const MAX_BODY = 8_000_000

export function readStatement(catalogue: Catalogue, relation: Relation, query: Query, wish: Wish): Ready {
  const statement = begin(catalogue)
  return answerFrom(statement, query, scopeOf(statement, relation), quote(relation.name), wish)
}

export function insertStatement(
  catalogue: Catalogue,
  relation: Relation,
  query: Query,
  payload: Payload,
  conflict: Conflict | null,
  wish: Wish,
): Ready {
  const statement = begin(catalogue)
  const scope = scopeOf(statement, relation)
  const columns = payload.columns.map((name) => columnOf(relation, name))
  const names = columns.map((column) => quote(column.name)).join(', ')
  const values = columns.map((column) => {
    const value = `_new.${quote(column.name)}`
    if (payload.missing === 'null' || column.default === null) return value
    return `case when _sent::jsonb ? ${param(statement, column.name)} then ${value} else ${column.default} end`
  })
  const rows = () => `json_array_elements(${param(statement, payload.json, 'json')}) _sent`
  const sql = [
    `insert into ${quote(relation.name)} as ${scope.alias}`,
    columns.length > 0
      ? `(${names}) select ${values.join(', ')} from ${rows()}, json_to_record(_sent) _new (${definitions(columns)})`
      : 'default values',
    conflict && onConflict(conflict, columns),
  ]
  return answerWritten(statement, query, scope, sql.filter(Boolean).join(' '), wish)
}

export function updateStatement(
  catalogue: Catalogue,
  relation: Relation,
  query: Query,
  payload: Payload,
  wish: Wish,
): Ready {
  const statement = begin(catalogue)
  const scope = scopeOf(statement, relation)
  const columns = payload.columns.map((name) => columnOf(relation, name))
  const sets = columns.map((column) => `${quote(column.name)} = _new.${quote(column.name)}`)
  const sql = [
    `update ${quote(relation.name)} as ${scope.alias} set ${sets.join(', ')}`,
    `from json_to_record(${param(statement, payload.json, 'json')}) _new (${definitions(columns)})`,
    whereSql(someRows(statement, query, scope, 'UPDATE')),
  ]
  return answerWritten(statement, query, scope, sql.join(' '), wish)
}

export function deleteStatement(catalogue: Catalogue, relation: Relation, query: Query, wish: Wish): Ready {
  const statement = begin(catalogue)
  const scope = scopeOf(statement, relation)
  const tests = whereSql(someRows(statement, query, scope, 'DELETE'))
  return answerWritten(statement, query, scope, `delete from ${quote(relation.name)} as ${scope.alias} ${tests}`, wish)
}

/** A procedure that gives rows is read like a table; any other gives its one value. */
export function callStatement(
  catalogue: Catalogue,
  procedure: Procedure,
  query: Query,
  payload: Payload,
  wish: Wish,
): Ready {
  const statement = begin(catalogue)
  const args = procedure.args.filter((arg) => payload.columns.includes(arg.name))
  const call = `${quote(procedure.name)}(${argumentsSql(statement, args, payload.json)})`
  if (procedure.columns) {
    const known = procedure.relation ? catalogue.relations.get(procedure.relation) : undefined
    const relation = known ?? bare(procedure.name, procedure.columns)
    // Called once, also when the rows are counted.
    const called = `with _called as (select * from ${call}) `
    return answerFrom(statement, query, scopeOf(statement, relation), '_called', wish, true, called)
  }
  const rows = `select * from ${call} _row (value) limit ${param(statement, MAX_ROWS, 'bigint')}`
  const json = procedure.returns === 'void' ? "''" : "coalesce(json_agg(_rows.value), '[]')::text"
  return {
    sql: sendable(`select ${json} as body, count(*)::int as rows, count(*)::int as total from (${rows}) _rows`),
    params: statement.params,
  }
}

/** The answer without its body where that is too large. */
const sendable = (answer: string) =>
  `select case when octet_length(body) <= ${MAX_BODY} then body end as body, rows, total from (${answer}) _answer`

function argumentsSql(statement: Statement, args: Procedure['args'], json: string): string {
  if (args.length === 0) return ''
  const sent = param(statement, json, 'json')
  // Each reads its own alone: a long list would else be taken apart once for every argument.
  const one = ({ name, type }: Procedure['args'][number]) =>
    `${quote(name)} => (select _arg.${quote(name)} from json_to_record(${sent}) _arg (${quote(name)} ${type}))`
  return args.map(one).join(', ')
}

function begin(catalogue: Catalogue): Statement {
  return { catalogue, params: [], tables: 0 }
}

function bare(name: string, columns: Column[]): Relation {
  return { name, isView: true, columns, keys: [], hasPrimaryKey: false }
}

function answerFrom(
  statement: Statement,
  query: Query,
  scope: Scope,
  from: string,
  wish: Wish,
  given = false,
  before = '',
): Ready {
  const rows = selectRows(statement, query, scope, from, { given: given || !wish.rows, max: MAX_ROWS })
  const json = wish.rows ? "coalesce(json_agg(_row), '[]')::text" : "''"
  const all = wish.total
    ? `(select count(*)::int from ${from} ${scope.alias} ${whereSql(conditions(statement, query, scope))})`
    : 'null::int'
  return {
    sql: before + sendable(`select ${json} as body, count(*)::int as rows, ${all} as total from (${rows}) _row`),
    params: statement.params,
  }
}

/** Gives back the written rows, asking only for columns that are wanted: the others may be hidden from their writer. */
function answerWritten(statement: Statement, query: Query, scope: Scope, write: string, wish: Wish): Ready {
  if (!wish.rows) {
    return {
      sql: `with _written as (${write} returning 1) select '' as body, count(*)::int as rows, count(*)::int as total from _written`,
      params: statement.params,
    }
  }
  const written: Scope = { ...scope, used: new Set() }
  const answer = answerFrom(statement, { ...query, where: [] }, written, '_written', wish, true)
  const columns = [...written.used].map((name) => `${scope.alias}.${quote(name)}`)
  return {
    sql: `with _written as (${write} returning ${columns.join(', ') || '1'}) ${answer.sql}`,
    params: answer.params,
  }
}

function definitions(columns: Column[]): string {
  return columns.map((column) => `${quote(column.name)} ${column.type}`).join(', ')
}

function onConflict({ columns, ignore }: Conflict, written: Column[]): string {
  const target = columns.length > 0 ? `(${columns.map(quote).join(', ')})` : ''
  if (ignore || written.length === 0) return `on conflict ${target} do nothing`
  const sets = written.map(({ name }) => `${quote(name)} = excluded.${quote(name)}`)
  return `on conflict ${target} do update set ${sets.join(', ')}`
}

/** A change without any filter is a mistake that would reach every row. */
function someRows(statement: Statement, query: Query, scope: Scope, verb: string): string[] {
  const tests = conditions(statement, query, scope)
  if (tests.length > 0) return tests
  throw new Refusal(400, { code: '21000', message: `${verb} requires a WHERE clause`, details: null, hint: null })
}
