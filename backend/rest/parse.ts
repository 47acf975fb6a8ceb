import { Refusal } from '../http.ts'

/** What is asked of one table: of the main one, or of a related one within it. */
export type Query = { items: Item[]; where: Condition[]; order: Order[]; limit?: number; offset?: number }

export type Item = { kind: 'all' } | { kind: 'column'; name: string; as: string } | Embed

/** Rows of a related table. `hint` names the relation where the table alone doesn't. */
export type Embed = Query & { kind: 'embed'; name: string; as: string; hint?: string; inner: boolean }

export type Order = { column: string; descending: boolean; nulls?: 'first' | 'last' }

export type Condition =
  | { kind: 'and' | 'or'; not: boolean; parts: Condition[] }
  | { kind: 'test'; not: boolean; column: string; operator: string; config?: string; value: string }

// Not among them are regular expressions and the search's own language: a clever one would keep the database busy for
// hours.
const OPERATORS = new Set([
  ...['eq', 'neq', 'gt', 'gte', 'lt', 'lte', 'in', 'is', 'isdistinct', 'like', 'ilike'],
  ...['plfts', 'phfts', 'wfts', 'cs', 'cd', 'ov'],
])
/** So many tables or groups of conditions within each other, and no more. */
const DEEPEST = 5
/** Tests, sorted columns and related tables of one request together: far more than a screen asks for. */
const MOST_PARTS = 100
const ELSEWHERE = new Set(['select', 'columns', 'on_conflict'])

/** Reads the parameters of an address. Keys in `skip` are a procedure's arguments. */
export function parseQuery(params: URLSearchParams, skip: ReadonlySet<string> = new Set()): Query {
  const query: Query = { items: parseItems(params.get('select') ?? '*'), where: [], order: [] }
  for (const [key, value] of params) {
    if (ELSEWHERE.has(key) || skip.has(key)) continue
    const path = split(key, '.').map(unquote)
    const name = path.pop() ?? ''
    const not = (name === 'and' || name === 'or') && path.at(-1) === 'not'
    if (not) path.pop()
    const target = path.reduce(embedded, query)
    if (name === 'order') target.order.push(...split(value).map(parseOrder))
    else if (name === 'limit') target.limit = wholeNumber(value)
    else if (name === 'offset') target.offset = wholeNumber(value)
    else if (name === 'and' || name === 'or') target.where.push({ kind: name, not, parts: parseList(value) })
    else target.where.push(parseTest(name, value, false))
  }
  if (sizeOf(query) > MOST_PARTS) throw cannotParse(`more than ${MOST_PARTS} tests, sortings and related tables`)
  return query
}

function sizeOf({ items, where, order }: Query): number {
  const embeds = items.filter((item) => item.kind === 'embed')
  return countTests(where) + order.length + embeds.reduce((sum, embed) => sum + 1 + sizeOf(embed), 0)
}

function countTests(conditions: Condition[]): number {
  return conditions.reduce((sum, condition) => sum + (condition.kind === 'test' ? 1 : countTests(condition.parts)), 0)
}

/** The members of "a,b": commas within quotes, brackets or braces don't count. */
export function split(text: string, separator = ','): string[] {
  const parts: string[] = []
  let start = 0
  let depth = 0
  for (let i = 0; i < text.length; i++) {
    const c = text[i]
    // A quote inside a word is a letter like any other.
    if (c === '"' && (i === start || '.:!({'.includes(text[i - 1] ?? ''))) {
      i++
      while (i < text.length && text[i] !== '"') i += text[i] === '\\' ? 2 : 1
      if (i >= text.length) throw cannotParse(text)
    } else if (c === '(' || (c === '{' && text[i - 1] === '.')) depth++
    else if ((c === ')' || c === '}') && depth > 0) depth--
    else if (c === separator && depth === 0) {
      parts.push(text.slice(start, i))
      start = i + 1
    }
  }
  if (depth > 0) throw cannotParse(text)
  return [...parts, text.slice(start)]
}

/** The values of "(a,"b,c")". */
export function parseValues(text: string): string[] {
  const inside = bracketed(text)
  return inside === '' ? [] : split(inside).map(unquote)
}

function parseItems(text: string, depth = 0): Item[] {
  if (depth > DEEPEST) throw cannotParse(text)
  return text === '' ? [] : split(text).map((part) => parseItem(part, depth))
}

function parseItem(text: string, depth: number): Item {
  if (text === '*') return { kind: 'all' }
  // [other name:]name[!hint][!inner][(columns)]
  const found = /^(?:([\w$ ]+|"[^"]+"):)?([\w$ ]+|"[^"]+")((?:![\w$]+)*)(\(.*\))?$/s.exec(text)
  if (!found?.[2]) throw cannotParse(text)
  const name = unquote(found[2])
  const as = found[1] ? unquote(found[1]) : name
  const hints = (found[3] ?? '').split('!').slice(1)
  if (!found[4]) {
    if (hints.length > 0) throw cannotParse(text)
    return { kind: 'column', name, as }
  }
  return {
    ...{ kind: 'embed', name, as, where: [], order: [] },
    items: parseItems(bracketed(found[4]), depth + 1),
    inner: hints.includes('inner'),
    hint: hints.find((hint) => hint !== 'inner' && hint !== 'left'),
  }
}

function parseOrder(text: string): Order {
  const [column = '', ...words] = split(text, '.')
  const known = words.every((word) => ['asc', 'desc', 'nullsfirst', 'nullslast'].includes(word))
  if (!column || !known) throw cannotParse(text)
  const nulls = words.includes('nullsfirst') ? 'first' : words.includes('nullslast') ? 'last' : undefined
  return { column: unquote(column), descending: words.includes('desc'), nulls }
}

function parseList(text: string, depth = 0): Condition[] {
  if (depth > DEEPEST) throw cannotParse(text)
  return split(bracketed(text)).map((part) => {
    const tree = /^(not\.)?(and|or)(\(.*\))$/s.exec(part)
    if (tree?.[3])
      return { kind: tree[2] as 'and' | 'or', not: tree[1] !== undefined, parts: parseList(tree[3], depth + 1) }
    const [column = '', ...rest] = split(part, '.')
    return parseTest(unquote(column), rest.join('.'), true)
  })
}

/** "eq.5", "not.in.(1,2)", "wfts(simple).some words". Only within a list may the value stand in quotes. */
function parseTest(column: string, text: string, inList: boolean): Condition {
  const found = /^(not\.)?([a-z]+)(?:\((\w+)\))?\.(.*)$/s.exec(text)
  if (!column || !found?.[2] || found[4] === undefined || !OPERATORS.has(found[2])) throw cannotParse(text)
  const value = inList && found[2] !== 'in' ? unquote(found[4]) : found[4]
  return { kind: 'test', not: found[1] !== undefined, column, operator: found[2], config: found[3], value }
}

function embedded(query: Query, name: string): Query {
  const found = query.items.find((item) => item.kind === 'embed' && (item.as === name || item.name === name))
  if (found?.kind === 'embed') return found
  throw new Refusal(400, {
    code: 'PGRST108',
    message: `'${name}' is not an embedded resource in this request`,
    details: null,
    hint: `Verify that '${name}' is included in the 'select' query parameter.`,
  })
}

function wholeNumber(text: string): number {
  if (!/^\d{1,15}$/.test(text)) throw cannotParse(text)
  return Number(text)
}

function bracketed(text: string): string {
  if (!text.startsWith('(') || !text.endsWith(')')) throw cannotParse(text)
  return text.slice(1, -1)
}

function unquote(text: string): string {
  return /^".*"$/s.test(text) ? text.slice(1, -1).replace(/\\(.)/gs, '$1') : text
}

function cannotParse(text: string): Refusal {
  return new Refusal(400, { code: 'PGRST100', message: `failed to parse (${text})`, details: null, hint: null })
}
