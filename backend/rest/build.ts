/*
 * Writes a parsed query as the text of one SQL select. `selectRows` puts the parts together, and
 * an embedded table leads through `follow` back into it, so nesting in the query becomes nested
 * subselects. One `Statement` is handed through all of this and changed on the way: it collects
 * the values and numbers the tables. Columns pass through `use`, which checks them against the
 * catalogue and notes them in their scope. What can't be written is thrown as a `Refusal`.
 */
import { isTooDeep, Refusal } from '../http.ts'
import type { Catalogue, Column, Link, Relation } from './catalogue.ts'
import { type Condition, type Embed, type Item, parseValues, type Query } from './parse.ts'

/** A statement being written: values are only ever numbered parameters. */
export type Statement = { catalogue: Catalogue; params: unknown[]; tables: number }

/** A table within a statement, under the name it has there. `used` gathers the columns that are asked of it. */
export type Scope = { relation: Relation; alias: string; used: Set<string> }

/**
 * Looked up last in `conditionSql`, after the operators that are handled by name and the searches.
 */
const COMPARISONS: Record<string, string> = {
  ...{ eq: '=', neq: '<>', gt: '>', gte: '>=', lt: '<', lte: '<=', isdistinct: 'is distinct from' },
  ...{ cs: '@>', cd: '<@', ov: '&&' },
}
/**
 * These read a value as search words. An operator found here also has its column turned into a
 * `tsvector` first.
 */
const SEARCHES: Record<string, string> = {
  ...{ plfts: 'plainto_tsquery', phfts: 'phraseto_tsquery', wfts: 'websearch_to_tsquery' },
}
/**
 * These texts go into the statement as they stand, since `is` takes no parameter. The keys are
 * lower case because `stateOf` lowers what it looks up.
 */
const STATES: Record<string, string> = {
  ...{ null: 'is null', not_null: 'is not null', true: 'is true', false: 'is false', unknown: 'is unknown' },
}

/** The most gaps in a pattern. */
const MAX_BLANKS = 50

/**
 * A quote inside the name is doubled, so `a"b` becomes `"a""b"` and can't end the identifier. The
 * names that a query gives its results need this, as they aren't in the catalogue.
 */
export function quote(name: string): string {
  return `"${name.replaceAll('"', '""')}"`
}

/**
 * The number is the length after the push, so the first value, say a limit of 10, becomes
 * `$1::bigint`. `type` is written as plain text and must never come from a request.
 */
export function param(statement: Statement, value: unknown, type = 'text'): string {
  statement.params.push(value)
  return `$${statement.params.length}::${type}`
}

/**
 * The counter belongs to the whole statement: a table that is embedded in itself gets `t0` outside
 * and `t1` inside, and their columns stay apart.
 */
export function scopeOf(statement: Statement, relation: Relation): Scope {
  return { relation, alias: `t${statement.tables++}`, used: new Set() }
}

/**
 * Only asks whether the column exists, not whether it may be read: unreadable ones are found too.
 */
export function columnOf(relation: Relation, name: string): Column {
  const column = relation.columns.find((c) => c.name === name)
  if (column) return column
  const message = `column ${relation.name}.${name} does not exist`
  throw new Refusal(400, { code: '42703', message, details: null, hint: null })
}

/**
 * The rows that a query asks of a table. `joined` ties them to an outer row. Without a wish they come by primary key,
 * because the database moves a row when it is updated; `given` rows keep the order in which they come.
 */
export function selectRows(
  statement: Statement,
  query: Query,
  scope: Scope,
  from: string,
  { joined = [], given = false, max }: { joined?: string[]; given?: boolean; max?: number } = {},
): string {
  // A count gives a single row, and ordering by a column that isn't aggregated would be an error,
  // so the order is dropped with it.
  const isCount = countsOnly(query.items, scope.relation)
  const columns = isCount ? 'count(*) as "count"' : query.items.flatMap((i) => itemSql(statement, i, scope)).join(', ')
  const order = isCount ? '' : orderSql(query, scope, given)
  // `max` is a ceiling and also the default: with a `max` of 100, a limit of 500 becomes 100, and
  // so does none at all. Without `max` the query's own limit holds, if there is one.
  const limit = max === undefined ? query.limit : Math.min(query.limit ?? max, max)
  return [
    `select ${columns} from ${from} ${scope.alias}`,
    whereSql([...joined, ...conditions(statement, query, scope)]),
    order && `order by ${order}`,
    limit !== undefined && `limit ${param(statement, limit, 'bigint')}`,
    query.offset && `offset ${param(statement, query.offset, 'bigint')}`,
  ]
    .filter(Boolean)
    .join(' ')
}

/**
 * The tests are joined with `and` without brackets of their own, so each has to be closed in
 * itself, as those of `conditionSql` are.
 */
export function whereSql(tests: string[]): string {
  return tests.length > 0 ? `where ${tests.join(' and ')}` : ''
}

/** What a row must meet: its own tests, and a match in each related table that is asked for as inner. */
export function conditions(statement: Statement, query: Query, scope: Scope): string[] {
  const own = query.where.map((condition) => conditionSql(statement, condition, scope))
  // An inner embed is written twice: here as a test that drops outer rows without a match, and in
  // `itemSql` as the rows to show. Each time it gets its own alias and parameters.
  const inner = query.items.filter((item) => item.kind === 'embed' && item.inner) as Embed[]
  const matches = inner.map((embed) => {
    const { target, joined } = follow(statement, embed, scope)
    // The embed's own tests and inner embeds count too, so an outer row stays only if a match
    // meets them all the way down.
    const tests = [...joined, ...conditions(statement, embed, target)]
    return `exists (select from ${quote(target.relation.name)} ${target.alias} ${whereSql(tests)})`
  })
  return [...own, ...matches]
}

/** "(count)" asks how many rows there are, unless the table has a column of that name. */
function countsOnly(items: Item[], relation: Relation): boolean {
  const [item, ...more] = items
  return (
    more.length === 0 &&
    item?.kind === 'column' &&
    item.name === 'count' &&
    !relation.columns.some((column) => column.name === 'count')
  )
}

/**
 * Gives a list, because an item can stand for several columns, for one, or for none.
 */
function itemSql(statement: Statement, item: Item, scope: Scope): string[] {
  if (item.kind === 'all') {
    // Computed columns call a function for every row, so `*` leaves them out.
    return scope.relation.columns.filter((column) => !column.computed).map((column) => use(scope, column.name))
  }
  if (item.kind === 'column') return [`${use(scope, item.name)} as ${quote(item.as)}`]
  // An embed without items shows nothing, but as an inner one it still filters through
  // `conditions`.
  if (item.items.length === 0) return []
  const { target, joined, link } = follow(statement, item, scope)
  const rows = selectRows(statement, item, target, quote(target.relation.name), { joined })
  // Without a match a single link gives null and the other kind an empty list, as `json_agg` over
  // no rows would be null. A subselect in this place may return only one row, which both forms
  // keep to.
  const json = link.single ? 'row_to_json(_row)' : "coalesce(json_agg(_row), '[]')"
  return [`(select ${json} from (${rows}) _row) as ${quote(item.as)}`]
}

function follow(statement: Statement, embed: Embed, scope: Scope) {
  const link = findLink(statement.catalogue, scope.relation, embed)
  const target = scopeOf(statement, statement.catalogue.relations.get(link.to) as Relation)
  // Columns are paired by position, so a key of two columns gives two tests, such as `t1."id" =
  // t0."owner"` for one of them. Both sides count as used, even if the query doesn't show them.
  const joined = link.columns.map((column, i) => `${use(target, link.toColumns[i] ?? '')} = ${use(scope, column)}`)
  return { link, target, joined }
}

function findLink(catalogue: Catalogue, from: Relation, { name, hint }: Embed): Link {
  // A link goes by the name of its constraint or, if it has just one column on this side, by that
  // column.
  const named = (link: Link, word: string) =>
    link.name === word || (link.columns.length === 1 && link.columns[0] === word)
  // If notes has a key `author` to people, then from notes both `people` and `author` find it.
  // From people it is `notes`, and the hint `author` fits there through `toColumns`, because the
  // key stands on the other side.
  const fits = (catalogue.links.get(from.name) ?? []).filter(
    (link) =>
      (link.to === name || (link.own && named(link, name))) &&
      (!hint || named(link, hint) || (!link.own && link.toColumns.includes(hint))),
  )
  // A table that refers to itself fits from both sides: the row above is meant.
  const links = fits.length > 1 && fits.every((link) => link.to === from.name) ? fits.filter((link) => link.own) : fits
  if (links.length === 1 && links[0]) return links[0]
  // Guessing would give wrong rows without a word, so the answer lists the candidates and how to
  // name one.
  if (links.length > 1) {
    throw new Refusal(300, {
      code: 'PGRST201',
      message: `Could not embed because more than one relationship was found for '${from.name}' and '${name}'`,
      details: links.map((link) => ({ relationship: link.name, embedding: `${from.name} with ${link.to}` })),
      hint: `Name one: ${links.map((link) => `'${name}!${link.name}'`).join(', ')}`,
    })
  }
  throw new Refusal(400, {
    code: 'PGRST200',
    message: `Could not find a relationship between '${from.name}' and '${name}' in the schema cache`,
    details: `Searched for a foreign key relationship between '${from.name}' and '${name}', but no matches were found.`,
    hint: null,
  })
}

function orderSql(query: Query, scope: Scope, given: boolean): string {
  if (query.order.length > 0) {
    return query.order
      .map(({ column, descending, nulls }) =>
        [use(scope, column), descending && 'desc', nulls && `nulls ${nulls}`].filter(Boolean).join(' '),
      )
      .join(', ')
  }
  const { relation } = scope
  // Without a key to go by, the list is empty and no order is written.
  const key = (relation.hasPrimaryKey && !given && relation.keys[0]) || []
  // If any column of the key can't be read, the order is left out as a whole, since sorting by it
  // needs the right to read it.
  const readable = key.every((name) => columnOf(relation, name).readable)
  return readable ? key.map((name) => use(scope, name)).join(', ') : ''
}

function conditionSql(statement: Statement, condition: Condition, scope: Scope): string {
  const not = condition.not ? 'not ' : ''
  if (condition.kind !== 'test') {
    // The brackets keep a nested `or` together within an outer `and`, and let `not` cover the
    // whole group.
    return `${not}(${condition.parts.map((part) => conditionSql(statement, part, scope)).join(` ${condition.kind} `)})`
  }
  const { column, operator, config, value } = condition
  // An unknown column is refused here, before the test adds any parameter.
  const { type } = columnOf(scope.relation, column)
  const left = use(scope, column)
  const test = () => {
    if (operator === 'is') return `${left} ${stateOf(value)}`
    // Values come as texts and are read as the column's type: an index on it still serves.
    if (operator === 'in') return `${left} = any (${param(statement, parseValues(value), 'text[]')}::${type}[])`
    if (operator === 'like' || operator === 'ilike') {
      if (value.split(/[*%]/).length > MAX_BLANKS) throw tooMuch(column)
      return `${left} ${operator} ${param(statement, value.replaceAll('*', '%'))}`
    }
    const search = SEARCHES[operator]
    if (search) {
      // The language is pushed once and its number used twice. `wfts` with `english` and `cats`
      // gives `to_tsvector($1::text::regconfig, …) @@ websearch_to_tsquery($1::text::regconfig,
      // $2::text)`.
      const language = config ? `${param(statement, config)}::regconfig, ` : ''
      const words = type === 'tsvector' ? left : `to_tsvector(${language}${left})`
      return `${words} @@ ${search}(${language}${param(statement, value)})`
    }
    // Casting a text to JSON parses it level by level, so the nesting is measured before the
    // database gets to see it.
    if (type.startsWith('json') && isTooDeep(Buffer.from(value))) throw tooMuch(column)
    // The column's type comes from the catalogue: at least 5 on an integer column becomes `>=
    // $1::text::integer`.
    return `${left} ${COMPARISONS[operator]} ${param(statement, value)}::${type}`
  }
  // With a null in the column most tests give null, and so does their `not`: such a row is left
  // out either way.
  return `${not}(${test()})`
}

/** What would keep the database busy until its patience or its stack ends. */
function tooMuch(column: string): Refusal {
  return new Refusal(400, { code: '54001', message: `the test of ${column} is too complex`, details: null, hint: null })
}

function stateOf(value: string): string {
  const state = STATES[value.toLowerCase()]
  if (state) return state
  throw new Refusal(400, { code: 'PGRST100', message: `failed to parse (is.${value})`, details: null, hint: null })
}

/**
 * A computed column is written the same way, as Postgres reads `t0."name"` as a call of the
 * function with that row if there is no such column.
 */
function use(scope: Scope, name: string): string {
  scope.used.add(columnOf(scope.relation, name).name)
  return `${scope.alias}.${quote(name)}`
}
