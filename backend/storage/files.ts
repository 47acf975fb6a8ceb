import { randomUUID } from 'node:crypto'
import { mkdir, readFile, rm, writeFile } from 'node:fs/promises'
import { join } from 'node:path'
import { diskIsFull, hasRoom } from '../db.ts'
import type { Context } from '../http.ts'

// Bytes lie under names that are made here, so no path of a client ever reaches the disk.
const fileOf = (ctx: Context, version: string) => join(ctx.dataDir, 'files', version)

export const readBytes = (ctx: Context, version: string) => readFile(fileOf(ctx, version))

/** Writes bytes that nobody can see yet. They become a file when a row names their version, else they are swept. */
export async function writeBytes(ctx: Context, bytes: Buffer) {
  if (!hasRoom(ctx.dataDir, bytes.length)) throw diskIsFull()
  const version = randomUUID()
  await ctx.db.admin((tx) =>
    tx.query(`insert into storage.loose_files (version, drop_at) values ($1, now() + interval '1 hour')`, [version]),
  )
  await mkdir(join(ctx.dataDir, 'files'), { recursive: true, mode: 0o700 })
  try {
    await writeFile(fileOf(ctx, version), bytes, { flag: 'wx', flush: true, mode: 0o600 })
  } catch (error) {
    // Half a file would hold the last room, and with it everybody's writes.
    await rm(fileOf(ctx, version), { force: true })
    throw (error as { code?: string }).code === 'ENOSPC' ? diskIsFull() : error
  }
  return version
}

const SWEPT_AT_ONCE = 1000

/** Removes the bytes that no row names, also those of rows that went with an account. `written` needn't wait its hour. */
export async function sweepFiles(ctx: Context, written: string | null = null): Promise<void> {
  const loose = await ctx.db.admin((tx) =>
    tx.query<{ version: string }>(
      'select version from storage.loose_files where drop_at <= now() or version = $1 limit $2',
      [written, SWEPT_AT_ONCE],
    ),
  )
  if (loose.length === 0) return
  const versions = loose.map(({ version }) => version)
  await Promise.all(versions.map((version) => rm(fileOf(ctx, version), { force: true })))
  await ctx.db.admin((tx) => tx.query('delete from storage.loose_files where version = any ($1)', [versions]))
  if (loose.length === SWEPT_AT_ONCE) await sweepFiles(ctx)
}
