import { closeSync, mkdirSync, openSync, readFileSync, rmSync, statfsSync, writeSync } from 'node:fs'
import { join } from 'node:path'
import { PGlite, type Transaction } from '@electric-sql/pglite'

/** Who asks: what the access rules see as `auth.uid()`, `auth.jwt()` and `auth.role()`. */
export type Claims = {
  role: 'anon' | 'authenticated' | 'service_role'
  sub?: string
  email?: string
  aal?: string
  session_id?: string
  [k: string]: unknown
}

/** One open transaction. Texts of statements are ours alone; whatever somebody sent goes into `params`. */
export type Tx = {
  query<T>(sql: string, params?: unknown[]): Promise<T[]>
  exec(sql: string): Promise<void>
}

/**
 * The database. There is one connection, and transactions take turns in the order in which they were asked for:
 * never await `as` or `admin` inside another one, and keep files, signing and waiting outside.
 */
export type Db = {
  /** Runs one transaction as the caller, under every access rule. */
  as<T>(claims: Claims, work: (tx: Tx) => Promise<T>): Promise<T>
  /** Runs one transaction as the owner, under none. */
  admin<T>(work: (tx: Tx) => Promise<T>): Promise<T>
  /** Hears `pg_notify` on a channel, after the commit. Gives back what ends it. */
  listen(channel: string, fn: (payload: string) => void): Promise<() => Promise<void>>
  close(): Promise<void>
}

const SLOW_MS = 50
const STUCK_MS = 10_000
/** Where the engine finds no room for its next journal file of 16 MB, it never answers again. */
const ROOM = 64 * 1024 * 1024

/**
 * Opens the database in a folder, or in memory without one. A commit has reached the operating system before it is
 * answered, so a killed process loses nothing; only the machine's own crash could.
 */
export async function openDb(dataDir?: string): Promise<Db> {
  const unlock = dataDir ? lockFolder(dataDir) : () => {}
  if (dataDir && !hasRoom(dataDir)) throw new Error(`The disk of ${dataDir} is full: 64 MB have to be free.`)
  const pg = await PGlite.create(dataDir ? join(dataDir, 'db') : undefined)

  const transact = <T>(work: (tx: Transaction) => Promise<T>) =>
    pg.transaction(async (tx) => {
      const stuck = setTimeout(() => console.warn('A transaction is 10 s old. Does it wait for another one?'), STUCK_MS)
      try {
        if (dataDir && !hasRoom(dataDir)) await tx.exec('set transaction read only')
        return await work(tx)
      } finally {
        clearTimeout(stuck)
      }
    })

  /** A statement that broke off in the engine may leave its transaction open, and the engine refuses the first end. */
  const leaveTransaction = async () => {
    for (let tries = 0; tries < 3; tries++) {
      const left = await pg.exec('rollback').catch(() => null)
      if (left) return
    }
  }

  let last: Promise<unknown> = Promise.resolve()
  const run = <T>(work: (tx: Transaction) => Promise<T>): Promise<T> => {
    const done = last.then(() => transact(work))
    last = done.catch(leaveTransaction)
    return done
  }

  return {
    as: (claims, work) =>
      run(async (tx) => {
        await tx.query(`select set_config('request.jwt.claims', $1, true), set_config('role', $2, true)`, [
          JSON.stringify(claims),
          claims.role,
        ])
        return work(plain(tx))
      }),
    admin: (work) => run((tx) => work(plain(tx))),
    listen: (channel, fn) => pg.listen(channel, fn),
    close: async () => {
      await pg.close()
      unlock()
    },
  }
}

function plain(tx: Transaction): Tx {
  return {
    async query<T>(sql: string, params?: unknown[]) {
      const start = performance.now()
      const { rows } = await tx.query<T>(sql, params)
      const ms = performance.now() - start
      if (ms > SLOW_MS) console.warn(`slow: ${Math.round(ms)} ms for ${sql.replace(/\s+/g, ' ').slice(0, 400)}`)
      return rows
    },
    async exec(sql) {
      await tx.exec(sql)
    },
  }
}

const hasRoom = (dataDir: string) => {
  const { bavail, bsize } = statfsSync(dataDir)
  return bavail * bsize > ROOM
}

/** Two processes on one folder would destroy the database, and the engine itself doesn't notice. */
function lockFolder(dataDir: string): () => void {
  mkdirSync(dataDir, { recursive: true, mode: 0o700 })
  const file = join(dataDir, 'lock')
  const owner = Number(readOr(file, '0'))
  if (owner && owner !== process.pid && isRunning(owner)) {
    throw new Error(`${dataDir} is in use by process ${owner}. If that is another program, remove ${file}.`)
  }
  rmSync(file, { force: true })
  const handle = openSync(file, 'wx')
  writeSync(handle, String(process.pid))
  closeSync(handle)
  return () => rmSync(file, { force: true })
}

function readOr(file: string, fallback: string): string {
  try {
    return readFileSync(file, 'utf8')
  } catch {
    return fallback
  }
}

function isRunning(pid: number): boolean {
  try {
    process.kill(pid, 0)
    return true
  } catch (error) {
    return (error as NodeJS.ErrnoException).code === 'EPERM'
  }
}
