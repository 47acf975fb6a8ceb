import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import { authRoutes } from './auth/routes.ts'
import { openDb } from './db.ts'
import { functionRoutes } from './functions/routes.ts'
import { type Context, serve } from './http.ts'
import { operatorRoutes } from './operator.ts'
import { attachRealtime } from './realtime/attach.ts'
import { restRoutes } from './rest/routes.ts'
import { applySchema } from './schema/apply.ts'
import { sweepFiles } from './storage/files.ts'
import { storageRoutes } from './storage/routes.ts'
import { keepSecretIn } from './tokens.ts'

const DUE_EVERY_MS = 3_000

async function main(): Promise<void> {
  const dataDir = resolve(process.env.DATA_DIR || '.data/backend')
  const port = Number(process.env.BACKEND_PORT || 54321)
  const db = await openDb(dataDir)
  keepSecretIn(dataDir)
  await applySchema(db)

  const ctx: Context = { db, dataDir, url: '' }
  const server = serve([...restRoutes, ...authRoutes, ...storageRoutes, ...functionRoutes, ...operatorRoutes], ctx)
  attachRealtime(server, db)
  await new Promise<void>((done, fail) => server.once('error', fail).listen(port, '127.0.0.1', done))
  ctx.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  console.log(`backend ready ${ctx.url}`)

  const runDue = () =>
    db
      .admin((tx) => tx.query<{ failures: string[] }>('select run_due() as failures'))
      .then(([row]) => {
        if (row?.failures.length) console.error(row.failures.join('\n'))
      }, console.error)
  const timer = setInterval(runDue, DUE_EVERY_MS)
  runDue()
  // A process that was killed may have left files that no row names any more.
  sweepFiles(ctx).catch(console.error)

  let ending = false
  const end = async () => {
    if (ending) return
    ending = true
    clearInterval(timer)
    server.close()
    server.closeAllConnections()
    await db.close()
    process.exit(0)
  }
  process.on('SIGTERM', end)
  process.on('SIGINT', end)
  // Whoever started this process as a part of a test run is gone.
  process.on('disconnect', end)
}

await main()
