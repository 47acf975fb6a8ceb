/*
 * Runs the type checker and the linter at the same time, prints the output of whichever failed,
 * and exits with 0 only if both passed. The schema's types are settled first; if writing them
 * fails, the error ends the script before either check starts.
 */
import './tools/manners.ts'
import { createHash } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { CACHE, exists, filesIn, ROOT } from './tools/folders.ts'
import { run } from './tools/run.ts'

// Types and lint. The client's types come from the database, so they are written first when its SQL has changed.
await writeSchemaTypes()
const [types, lint] = await Promise.all([
  run('node_modules/typescript/bin/tsc', ['--noEmit']),
  run('node_modules/@biomejs/biome/bin/biome', ['check', '--colors=off', '--max-diagnostics=50']),
])
for (const { ok, said } of [types, lint]) if (!ok) console.log(said)
const passed = [types, lint].filter(({ ok }) => ok).length
console.log(`${passed} passed, ${2 - passed} failed`)
process.exit(passed === 2 ? 0 : 1)

async function writeSchemaTypes(): Promise<void> {
  const file = join(ROOT, 'src/core/data/schema.gen.ts')
  const mark = join(CACHE, 'schema-types')
  const hash = createHash('sha256')
  for (const source of filesIn(join(ROOT, 'backend/schema'))) hash.update(readFileSync(source))
  // The generator counts as a source too, so editing it renews the types even when the SQL is
  // unchanged.
  hash.update(readFileSync(join(ROOT, 'backend/types.ts')))
  const wanted = hash.digest('hex')
  if (exists(file) && exists(mark) && readFileSync(mark, 'utf8') === wanted) return

  const { ok, said } = await run('backend/types.ts', [file])
  if (!ok) throw new Error(`The types of the schema could not be written:\n${said}`)
  mkdirSync(CACHE, { recursive: true })
  // Written only after success, so a failed run leaves the old mark and the next one tries again.
  writeFileSync(mark, wanted)
}
