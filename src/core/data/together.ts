import { isInFront } from '@/platform/app-state'

/** So many reads share a request, and no address grows past this: servers refuse endless ones. */
const MOST = 8
const LONGEST = 6000
/** Reads that begin within this are of one drawing. */
const MOMENT_MS = 10

type Read = {
  table: string
  columns: string
  /** How the rows are chosen and put in order, but for whose they are. */
  how: [name: string, value: string][]
  uid: string
  /** The column that says so. */
  owner: string
  key: string
  alone: () => Promise<Response>
  answer: (answer: Response | Promise<Response>) => void
}

/** By which columns rows are somebody's. */
const OWNERS = ['user_id', 'owner_id', 'sender_id', 'recipient_id', 'blocker_id']

let screens = 0
/** These were refused in company: an older server doesn't have them, or doesn't know whose they are. */
const loners = new Set<string>()
let waiting: { read: Read; url: URL; init?: RequestInit }[] = []

/**
 * While a screen of many cards is in view, what they ask at once of the person's own rows is read together. The cards know
 * nothing of it. Answers how to end that.
 */
export function readTogether(): () => void {
  screens += 1
  return () => {
    screens -= 1
  }
}

/** Requests as they are, but for reads of a person's own rows that begin at the same moment as others. */
export const readingTogether =
  (send: typeof fetch): typeof fetch =>
  (input, init) => {
    // A phone that was put away has stopped the app's clocks: nothing waits for others there.
    const url = screens > 0 && isInFront() && !(input instanceof Request) ? new URL(String(input)) : null
    const asked = url && ownRead(url, init)
    if (!asked) return send(input, init)
    return new Promise((answer) => {
      if (waiting.length === 0) setTimeout(() => sendWaiting(send), MOMENT_MS)
      waiting.push({ read: { ...asked, alone: () => send(input, init), answer }, url, init })
    })
  }

/** Null for writes, counts, single rows, and rows that are chosen by anything but whose they are. */
function ownRead(url: URL, init?: RequestInit): Omit<Read, 'alone' | 'answer'> | null {
  const table = /\/rest\/v1\/(\w+)$/.exec(url.pathname)?.[1]
  const headers = new Headers(init?.headers)
  const plain = !headers.has('prefer') && !headers.has('range') && !headers.get('accept')?.includes('vnd.pgrst')
  if (!table || loners.has(table) || (init?.method ?? 'GET') !== 'GET' || init?.signal || !plain) return null
  const how = [...url.searchParams].filter(([name]) => name !== 'select')
  const whose = how.filter(([name, value]) => OWNERS.includes(name) && value.startsWith('eq.'))
  const [owner = '', is = ''] = whose[0] ?? []
  const uid = is.slice(3)
  if (!uid || whose.length > 1) return null
  return {
    table,
    columns: url.searchParams.get('select') ?? '*',
    how: how.filter(([name]) => name !== owner),
    uid,
    owner,
    key: `${uid} ${headers.get('authorization')}`,
  }
}

function sendWaiting(send: typeof fetch) {
  const groups: (typeof waiting)[] = []
  for (const one of waiting) {
    const fits = (group: typeof waiting) =>
      group.length < MOST &&
      group[0]?.read.key === one.read.key &&
      group.reduce((length, { url }) => length + url.search.length, one.url.search.length) < LONGEST
    const group = groups.find(fits)
    if (group) group.push(one)
    else groups.push([one])
  }
  waiting = []
  for (const group of groups) void readGroup(send, group)
}

/** The person's row with all that is asked for in it: each table's own access rules hold. */
async function readGroup(send: typeof fetch, group: typeof waiting): Promise<void> {
  const [first] = group
  const reads = group.map(({ read }) => read)
  if (!first) return
  if (reads.length === 1) return first.read.answer(first.read.alone())
  // What two cards ask in the same words is read once.
  const wanted = new Map(group.map(({ read, url }) => [url.pathname + url.search, read]))
  const names = [...wanted.keys()]
  const url = new URL(first.url.pathname.replace(/\w+$/, 'users'), first.url)
  const columns = [...wanted.values()].map((read, at) => `r${at}:${read.table}!${read.owner}(${read.columns})`)
  url.searchParams.set('select', ['id', ...columns].join(','))
  url.searchParams.set('id', `eq.${first.read.uid}`)
  for (const [at, { how }] of [...wanted.values()].entries()) {
    for (const [name, value] of how) url.searchParams.append(`r${at}.${name}`, value)
  }
  let answer: Response
  try {
    answer = await send(url.href, first.init)
  } catch (problem) {
    for (const read of reads) read.answer(Promise.reject(problem))
    return
  }
  if (answer.status === 400 || answer.status === 404) {
    // The answer names the table that can't be read so. The others try once more without it.
    const problem = await answer.text()
    const named = reads.filter(({ table }) => problem.includes(`'${table}'`))
    const apart = named.length > 0 ? named : reads
    for (const { table } of apart) loners.add(table)
    for (const read of apart) read.answer(read.alone())
    const rest = group.filter(({ read }) => !apart.includes(read))
    return rest.length > 0 ? readGroup(send, rest) : undefined
  }
  const [person] = answer.ok ? ((await answer.json()) as Record<string, unknown>[]) : []
  for (const { read, url: own } of group) {
    // Of a table with one row a person, that row comes by itself.
    const rows = person && [person[`r${names.indexOf(own.pathname + own.search)}`] ?? []].flat()
    const headers = { 'content-type': 'application/json' }
    read.answer(rows ? new Response(JSON.stringify(rows), { headers }) : read.alone())
  }
}
