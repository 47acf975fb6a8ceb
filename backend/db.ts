import { mkdirSync, mkdtempSync, rmSync, statfsSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'
import { OPERATOR, startEngine } from './engine.ts'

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
 * The database. Transactions run side by side, each on a connection of its own while it lasts: never await `as` or
 * `admin` inside another one, and keep files, signing and waiting outside, or the connections run out.
 */
export type Db = {
  /** Runs one transaction as the caller, under every access rule. */
  as<T>(claims: Claims, work: (tx: Tx) => Promise<T>): Promise<T>
  /** Runs one transaction as the owner, under none. */
  admin<T>(work: (tx: Tx) => Promise<T>): Promise<T>
  /** Calls a procedure that makes transactions of its own, as the owner of the schema. */
  call<T>(procedure: string): Promise<T>
  /** Hears `pg_notify` on a channel, after the commit. Gives back what ends it. */
  listen(channel: string, fn: (payload: string) => void): Promise<() => Promise<void>>
  close(): Promise<void>
}

const CONNECTIONS = 16
const SLOW_MS = 250
/** A statement that takes longer is broken off. The hosted backend has the same patience with a request. */
const LONGEST_MS = 8_000
const LONGEST_ADMIN_MS = 60_000
const LAST_MS = 1_000
/** The journal grows by files of 16 MB, and the database ends where it finds no room for the next one. */
const ROOM = 64 * 1024 * 1024

// What fits is a number; ids that count up do for a while yet.
pg.types.setTypeParser(pg.types.builtins.INT8, Number)

/**
 * Opens the database in a folder or, without one, an empty one that is gone when it is closed. Where the data needn't
 * outlive the machine's own crash, writes don't wait for the disk.
 */
export async function openDb(dataDir?: string, isKept = dataDir !== undefined): Promise<Db> {
  const folder = dataDir ?? mkdtempSync(join(tmpdir(), 'wendlow-db-'))
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  if (!hasRoom(folder)) throw new Error(`The disk of ${folder} is full: 64 MB have to be free.`)
  const engine = await startEngine(join(folder, 'database'), isKept)
  const access = {
    host: '127.0.0.1',
    port: engine.port,
    user: OPERATOR,
    password: engine.password,
    database: 'postgres',
  }
  const pool = new pg.Pool({ ...access, max: CONNECTIONS, statement_timeout: LONGEST_ADMIN_MS })
  // A connection that is lost while nobody uses it is replaced by the next request.
  pool.on('error', () => {})

  const run = async <T>(begin: string, params: unknown[], work: (tx: Tx) => Promise<T>): Promise<T> => {
    const client = await pool.connect()
    const isFull = !hasRoom(folder)
    let broken: Error | undefined
    try {
      await client.query(isFull ? 'begin read only' : 'begin')
      if (begin) await client.query(begin, params)
      const result = await work(plain(client))
      await client.query('commit')
      return result
    } catch (error) {
      await client.query('rollback').catch((lost) => {
        broken = lost
      })
      if (isFull && (error as { code?: string }).code === '25006') throw diskIsFull()
      throw error
    } finally {
      client.release(broken)
    }
  }

  let isClosing = false
  engine.ended.then(() => {
    if (isClosing) return
    console.error('The database has ended.')
    process.exit(1)
  })

  return {
    as: (claims, work) =>
      run(
        `select set_config('request.jwt.claims', $1, true), set_config('role', $2, true), set_config('statement_timeout', $3, true)`,
        [JSON.stringify(claims), claims.role, LONGEST_MS],
        work,
      ),
    admin: (work) => run('', [], work),
    call: async (procedure) => {
      const client = await pool.connect()
      try {
        await client.query('set role postgres')
        const { rows } = await client.query(`call ${procedure}`)
        await client.query('reset role')
        client.release()
        return rows[0]
      } catch (error) {
        // It may still be somebody else.
        client.release(true)
        throw error
      }
    },
    listen: async (channel, fn) => {
      const client = new pg.Client(access)
      client.on('error', () => {})
      client.on('notification', ({ payload }) => fn(payload ?? ''))
      await client.connect()
      await client.query(`listen ${client.escapeIdentifier(channel)}`)
      return () => client.end()
    },
    close: async () => {
      isClosing = true
      // What is under way may end; what would take longer is broken off.
      await Promise.race([pool.end(), new Promise((done) => setTimeout(done, LAST_MS))])
      await engine.stop()
      if (!dataDir) rmSync(folder, { recursive: true, force: true })
    },
  }
}

function plain(client: pg.ClientBase): Tx {
  return {
    async query<T>(sql: string, params?: unknown[]) {
      const start = performance.now()
      const { rows } = await client.query(sql, params)
      const ms = performance.now() - start
      if (ms > SLOW_MS) console.warn(`slow: ${Math.round(ms)} ms for ${sql.replace(/\s+/g, ' ').slice(0, 400)}`)
      return rows as T[]
    },
    async exec(sql) {
      await client.query(sql)
    },
  }
}

const hasRoom = (folder: string) => {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize > ROOM
}

/** As the database would say it itself, if it weren't too late for it then. */
const diskIsFull = () => Object.assign(new Error('The disk is full: nothing can be written'), { code: '53100' })
