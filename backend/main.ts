/*
 * Brings the backend up in one process and takes it down again. The database is opened and its
 * schema applied before the port opens, so no request meets missing tables. Handlers, realtime and
 * due work then share that one database until a signal or a lost parent process ends them.
 */
import type { AddressInfo } from 'node:net'
import { resolve } from 'node:path'
import { authRoutes } from './auth/routes.ts'
import { openDb } from './db.ts'
import { keepRunningDue } from './due.ts'
import { functionRoutes } from './functions/routes.ts'
import { type Context, serve } from './http.ts'
import { operatorRoutes } from './operator.ts'
import { attachRealtime } from './realtime/attach.ts'
import { restRoutes } from './rest/routes.ts'
import { applySchema } from './schema/apply.ts'
import { sweepFiles } from './storage/files.ts'
import { storageRoutes } from './storage/routes.ts'
import { keepSecretIn } from './tokens.ts'

async function main(): Promise<void> {
  // While it starts, the database ends by itself.
  let end: () => Promise<void> = async () => process.exit(1)
  // Whoever started this process as a part of something else is gone, perhaps before anybody listened.
  process.on('disconnect', () => end())
  // Strictly `false`: without a parent channel `connected` is undefined, and the start goes on.
  if (process.connected === false) return end()

  const dataDir = resolve(process.env.DATA_DIR || '.data/backend')
  const port = Number(process.env.BACKEND_PORT || 54321)
  const db = await openDb(dataDir, process.env.DATA_KEPT !== '0')
  keepSecretIn(dataDir)
  await applySchema(db)

  // Handlers hold this very object, so the address filled in after listening reaches them.
  const ctx: Context = { db, dataDir, url: '' }
  const server = serve([...restRoutes, ...authRoutes, ...storageRoutes, ...functionRoutes, ...operatorRoutes], ctx)
  attachRealtime(server, db)
  await new Promise<void>((done, fail) => server.once('error', fail).listen(port, '127.0.0.1', done))
  // Read back from the socket: with BACKEND_PORT "0" the system picks the port.
  ctx.url = `http://127.0.0.1:${(server.address() as AddressInfo).port}`
  console.log(`backend ready ${ctx.url}`)

  let ending = false
  const stopDue = keepRunningDue(db)
  // A process that was killed may have left files that no row names any more.
  sweepFiles(ctx).catch((error) => ending || console.error(error))

  // The disconnect handler looks `end` up when called, so it gets this version from here on.
  end = async () => {
    if (ending) return
    ending = true
    stopDue()
    server.close()
    server.closeAllConnections()
    await db.close()
    process.exit(0)
  }
  process.on('SIGTERM', end)
  process.on('SIGINT', end)
}

main().catch((error) => {
  console.error(process.env.DEBUG ? error : error.message)
  process.exit(1)
})
