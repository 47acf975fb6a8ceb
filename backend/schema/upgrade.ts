/**
 * Says in JSON what an update leaves different from a new database: node backend/schema/upgrade.ts. With the word `release` it
 * keeps today's tables as the last release's.
 */
import { readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { openDb, type Tx } from '../db.ts'
import { applySchema } from './apply.ts'
import { describeAll, describeTables } from './describe.ts'

const TABLES = join(import.meta.dirname, 'released/tables.sql')
const ROWS = join(import.meta.dirname, 'released/rows.sql')

/** Applies the schema to an empty database, or to what an earlier one has left, and looks at the outcome. */
async function made<T>(look: (tx: Tx) => Promise<T>, before?: string): Promise<T> {
  const db = await openDb()
  try {
    if (before) await applySchema(db, before)
    // Over a living database it runs again and again.
    await applySchema(db)
    return await db.admin(look)
  } finally {
    await db.close()
  }
}

if (process.argv[2] === 'release') {
  const tables = await made(describeTables)
  writeFileSync(TABLES, `${tables.join(';\n')};\n`)
} else {
  const rows = readFileSync(ROWS, 'utf8')
  const filled = [...new Set(Array.from(rows.matchAll(/^insert into (\S+)/gm), ([, table]) => table))]
  const [fresh, living] = await Promise.all([
    made(describeAll),
    made(async (tx) => {
      const emptied = []
      for (const table of filled) if ((await tx.query(`select from ${table}`)).length === 0) emptied.push(table)
      return { all: await describeAll(tx), emptied }
    }, readFileSync(TABLES, 'utf8') + rows),
  ])
  const missing = fresh.filter((text) => !living.all.includes(text))
  const left = living.all.filter((text) => !fresh.includes(text))
  console.log(JSON.stringify({ missing, left, emptied: living.emptied }))
}
