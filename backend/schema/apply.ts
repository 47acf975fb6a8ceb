import { createHash } from 'node:crypto'
import { readdirSync, readFileSync } from 'node:fs'
import { join, relative } from 'node:path'
import type { Db, Tx } from '../db.ts'

type Source = { file: string; text: string }

const PLATFORM = join(import.meta.dirname, '../platform')

/**
 * Brings the database up to the SQL files, by name: to all of them or, when one fails, to none. What stands for the
 * platform belongs to it, and the app's own part to somebody without special rights. `before` is SQL that makes
 * what an earlier version of that part has left.
 */
export async function applySchema(db: Db, before?: string): Promise<void> {
  const platform = sourcesIn(PLATFORM)
  const [alone, ...features] = sourcesIn(import.meta.dirname)
  const schema = [...(before ? [{ file: 'before', text: before }] : []), ...features]
  const text = JSON.stringify([alone, platform, schema])
  const hash = createHash('sha256').update(text).digest('hex')
  await db.admin(async (tx) => {
    await tx.exec('set local statement_timeout = 0')
    // What has not changed since the last start is there already.
    await tx.exec('create schema if not exists backend; create table if not exists backend.applied (hash text)')
    const [last] = await tx.query<{ hash: string }>('select hash from backend.applied')
    if (last?.hash === hash) return
    for (const source of [alone as Source, ...platform]) await apply(tx, source)
    await tx.exec('set local role postgres')
    for (const source of schema) await apply(tx, source)
    await tx.exec('reset role; delete from backend.applied')
    await tx.query('insert into backend.applied values ($1)', [hash])
  })
}

function sourcesIn(folder: string): Source[] {
  const names = readdirSync(folder).filter((name) => name.endsWith('.sql'))
  return names.sort().map((name) => {
    const file = join(folder, name)
    return { file: relative(join(PLATFORM, '../..'), file), text: readFileSync(file, 'utf8') }
  })
}

/** One statement after another, so that a mistake can be shown where it stands. */
async function apply(tx: Tx, { file, text }: Source): Promise<void> {
  for (const { from, sql } of statementsIn(text)) {
    await tx.exec(sql).catch((error) => {
      const at = from + (error.position ? Number(error.position) - 1 : 0)
      const line = text.slice(0, at).split('\n').length
      throw new Error([`${file}:${line}: ${error.message}`, error.detail, error.where].filter(Boolean).join('\n'))
    })
  }
}

const SPACE = /(?:\s|--[^\n]*|\/\*.*?\*\/)*/sy
const STATEMENT = /(?:--[^\n]*|\/\*.*?\*\/|\$(\w*)\$.*?\$\1\$|'[^']*'|"[^"]*"|[^;])+/sy

function statementsIn(text: string): { from: number; sql: string }[] {
  const found = []
  for (let at = 0; ; at++) {
    SPACE.lastIndex = at
    SPACE.exec(text)
    STATEMENT.lastIndex = SPACE.lastIndex
    const sql = STATEMENT.exec(text)?.[0]
    if (sql === undefined) return found
    found.push({ from: STATEMENT.lastIndex - sql.length, sql })
    at = STATEMENT.lastIndex
  }
}
