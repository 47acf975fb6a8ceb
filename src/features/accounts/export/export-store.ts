import { anyTable, backend } from '@/core/data/backend'
import { isOffline } from '@/core/data/copies'
import { draftsOf } from '@/core/data/drafts'
import type { Failure } from '@/core/data/missing'
import { setAsideOf } from '@/core/data/set-aside'
import { shiftDay } from '@/core/days'
import type { OwnTable } from '@/core/joins'
import { loadDayNumbers } from '@/features/health/day-numbers-store'
import { savedPlace, saveFile } from '@/platform/files'
import { exportTables } from './export-tables'
import { documentText, listText, type Piece } from './export-text'

export const EXPORT_PAGE_ROWS = 1_000
export const EXPORT_MAX_ROWS = 50_000

/** The phone makes only a few requests at a time, and what is being written needs its own. */
const READS_AT_ONCE = 3

const NOTE =
  "Your own words and logs. Photos are listed by their storage path. Letters and messages other people wrote to you are not included. Plans, team goals and their tasks you made are as they stand now, which can include teammates' edits. Sealed letters to yourself are not in here. Things you kept from chats can hold other people's words."

export type DataExport = { pieces: Piece[]; could_not_read: string[] }

type Row = Record<string, unknown>
type Part = { name: string; list: Piece[] | null; failed: boolean }

/**
 * Gathers a person's own rows. What fails is named in the copy; it throws "offline" or "nothing read" when there is
 * nothing to keep. `onProgress` hears of every read that is done.
 */
export async function buildExport(
  userId: string,
  email: string | null,
  onProgress: (step: number, total: number) => void = () => {},
): Promise<DataExport> {
  const tables = exportTables()
  const total = tables.length + 4
  let step = 0
  const done = () => {
    step += 1
    onProgress(step, total)
  }
  const account = await readAccount(userId)
  done()

  const reads = [
    ...tables.map((table) => () => readTable(table, userId)),
    () => readPart('day_numbers', (take) => readDayNumbers(userId, take)),
    () => readPart('unsaved_on_phone', (take) => readPhone(() => draftsOf(userId), take)),
    () => readPart('unreadable_on_phone', (take) => readPhone(() => setAsideOf(userId), take)),
  ]
  const parts: Part[] = []
  let next = 0
  const work = async () => {
    while (next < reads.length) {
      const place = next++
      const part = await reads[place]?.()
      if (part) parts[place] = part
      done()
    }
  }
  await Promise.all(Array.from({ length: READS_AT_ONCE }, work))

  const could_not_read = parts.filter(({ failed }) => failed).map(({ name }) => name)
  const read = parts.flatMap(({ name, list }) => (list ? [{ name, list }] : []))
  if (could_not_read.length > 0 && read.every(({ name }) => could_not_read.includes(name))) {
    throw new Error('nothing read')
  }
  const facts = {
    app: 'Wendlow',
    exported_at: new Date().toISOString(),
    account: { ...account, email },
    could_not_read,
    note: NOTE,
  }
  return { pieces: documentText(facts, read), could_not_read }
}

async function readAccount(id: string): Promise<Row> {
  const ask = (columns: string) => backend.from('users').select(columns).eq('id', id).maybeSingle<Row>()
  const full = await ask(
    'id, username, display_name, bio, avatar_url, created_at, is_private, current_goal, journey_types',
  )
  if (isOffline(full)) throw new Error('offline')
  const { data } = full.error ? await ask('id, username, display_name, created_at') : full
  return data ?? { id }
}

const readTable = (table: OwnTable, userId: string) => readPart(table.name, (take) => readAll(table, userId, take))

/** A server sends only so much at a time, and somebody may write long pages. */
const TOO_LARGE = '54000'

type Take = (rows: Row[]) => Promise<void>
type Outcome = { missing: boolean; error: Failure }

async function readPart(name: string, read: (take: Take) => Promise<Outcome>): Promise<Part> {
  const list = listText()
  const { missing, error } = await read(list.add).catch((thrown): Outcome => ({ missing: false, error: thrown }))
  const failed = error !== null
  // A part that failed shows what came before, be it nothing.
  return { name, failed, list: !missing && (failed || list.count() > 0) ? list.end() : null }
}

/** Gives a person's rows of a table, a page at a time. */
export async function readAll(table: OwnTable, userId: string, take: Take): Promise<Outcome> {
  const { name, owner = 'user_id', columns = '*', order = ['created_at', 'id'] } = table
  let last: Row | undefined
  let rows = EXPORT_PAGE_ROWS
  for (let count = 0; count < EXPORT_MAX_ROWS; ) {
    const isOwn = [owner].flat().map((column) => `${column}.eq.${userId}`)
    let page = anyTable(name).select(columns).or(isOwn.join(',')).limit(rows)
    for (const column of order) page = page.order(column)
    if (last) page = after(page, order, last)
    const { data, error } = await page
    if (error?.code === TOO_LARGE && rows > 1) {
      rows = Math.ceil(rows / 10)
      continue
    }
    if (error) return isNoTable(error) && !last ? { missing: true, error: null } : { missing: false, error }
    await take(data)
    if (data.length < rows) break
    last = data.at(-1)
    count += rows
  }
  return { missing: false, error: null }
}

/** Only a table: one that merely lacks a column holds rows, and they must not be left out in silence. */
const isNoTable = ({ code }: { code?: string }) => code === '42P01' || code === 'PGRST205'

// biome-ignore lint/suspicious/noExplicitAny: the table is known only at run time
function after(page: any, order: string[], last: Row) {
  const later = order.map((column, at) => {
    const same = order.slice(0, at).map((before) => `${before}.eq."${last[before]}"`)
    return `and(${[...same, `${column}.gt."${last[column]}"`].join(',')})`
  })
  return page.or(later.join(','))
}

/** By pages too: a server may cut a long answer without a word. */
async function readDayNumbers(userId: string, take: Take): Promise<Outcome> {
  let from = '1970-01-01'
  for (;;) {
    const { rows, error } = await loadDayNumbers(userId, from, null)
    if (error) return { missing: false, error }
    await take(rows)
    const last = rows.at(-1)
    if (!last || rows.length < EXPORT_PAGE_ROWS) return { missing: false, error: null }
    from = shiftDay(last.date, 1)
  }
}

async function readPhone(read: () => Promise<Row[]>, take: Take): Promise<Outcome> {
  await take(await read())
  return { missing: false, error: null }
}

/** Writes the copy where the person chooses, or where their browser puts what it downloads. */
export async function saveExport(
  pieces: Piece[],
  name: string,
): Promise<{ ok: true; where: string } | { ok: false; cancelled: boolean }> {
  try {
    const answer = await saveFile(name, 'application/json', pieces)
    return answer === 'saved' ? { ok: true, where: savedPlace } : { ok: false, cancelled: true }
  } catch {
    return { ok: false, cancelled: false }
  }
}
