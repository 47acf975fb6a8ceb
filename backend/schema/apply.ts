import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import type { Db } from '../db.ts'

/** Brings the database up to the files here, by name: to all of them or, when one fails, to none. */
export async function applySchema(db: Db): Promise<void> {
  const files = readdirSync(import.meta.dirname).filter((name) => name.endsWith('.sql'))
  await db.admin(async (tx) => {
    for (const name of files.sort()) {
      await tx.exec(readFileSync(join(import.meta.dirname, name), 'utf8')).catch((error) => {
        // The engine's own error carries the whole file with it.
        throw new Error([`${name}: ${error.message}`, error.where].filter(Boolean).join('\n'))
      })
    }
  })
}
