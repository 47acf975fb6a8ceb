import { mkdirSync, mkdtempSync, rmSync, statfsSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { join } from 'node:path'
import pg from 'pg'
import { OPERATOR, startEngine } from './engine.ts'
import { inTurns } from './in-turns.ts'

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
  /** Runs what an operator typed, one statement or several. Gives the last one's rows, and how many all of them read or wrote. */
  typed(sql: string, params?: unknown[]): Promise<{ rows: object[]; count: number }>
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

/** Signing in and due work have connections of their own, however busy requests keep the others. */
const CONNECTIONS = { requests: 16, backend: 8 }
/** Of them, as many as a browser asks at a time. Otherwise one person's slow requests could take them all. */
const EACH = 6
/** Making one takes as long as ten requests. */
const IDLE_MS = 10 * 60_000
const SLOW_MS = 250
/** A statement that takes longer is broken off. The hosted backend has the same patience with a request. */
const LONGEST_MS = 8_000
const LONGEST_ADMIN_MS = 60_000
const LAST_MS = 1_000
const AGAIN_MS = 500
/** The journal grows by files of 16 MB, and the database ends where it finds no room for the next one. */
const ROOM = 64 * 1024 * 1024

const BECOME = `select set_config('request.jwt.claims', $1, true), set_config('role', $2, true),
  set_config('statement_timeout', $3, true)`

// What fits is a number; ids that count up do for a while yet.
pg.types.setTypeParser(pg.types.builtins.INT8, Number)
// A day is no instant.
pg.types.setTypeParser(pg.types.builtins.DATE, String)

/**
 * Opens the database in a folder or, without one, an empty one that is gone when it is closed. Where the data needn't
 * outlive the machine's own crash, writes don't wait for the disk.
 */
export async function openDb(dataDir?: string, isKept = dataDir !== undefined): Promise<Db> {
  const folder = dataDir ?? mkdtempSync(join(tmpdir(), 'wendlow-db-'))
  mkdirSync(folder, { recursive: true, mode: 0o700 })
  if (!hasRoom(folder)) throw new Error(`The disk of ${folder} is full: 64 MB have to be free.`)
  const engine = await startEngine(join(folder, 'database'), isKept)
  const { port, password } = engine
  const own = { host: '127.0.0.1', port, password, user: OPERATOR, database: 'postgres', ssl: false }
  const poolOf = (user: string, max: number) => {
    const timeouts = { idleTimeoutMillis: IDLE_MS, statement_timeout: LONGEST_ADMIN_MS }
    const pool = new pg.Pool({ ...own, ...timeouts, user, max })
    // Who uses a connection that is lost hears so from their statement, and the next request gets another one.
    return pool.on('error', () => {}).on('connect', (client) => client.on('error', () => {}))
  }
  const backend = poolOf(OPERATOR, CONNECTIONS.backend)
  // Whoever got out of a request's role would find themselves without any rights.
  await backend.query(`
    do $$ begin if to_regrole('visitor') is null then create role visitor login noinherit; end if; end $$;
    alter role visitor password '${password}'`)
  const requests = poolOf('visitor', CONNECTIONS.requests)
  const turns = inTurns(EACH)

  const run = async <T>(pool: pg.Pool, work: (tx: Tx) => Promise<T>): Promise<T> => {
    const client = await pool.connect()
    const isFull = !hasRoom(folder)
    let broken: Error | undefined
    try {
      await client.query(isFull ? 'begin read only' : 'begin')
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
      turns(claims.sub ?? claims.role, async () => {
        // Nobody hears the answer any more.
        if (isClosing) await new Promise(() => {})
        return run(requests, async (tx) => {
          await tx.query(BECOME, [JSON.stringify(claims), claims.role, LONGEST_MS])
          return work(tx)
        })
      }),
    admin: (work) => run(backend, work),
    call: async (procedure) => {
      if (!hasRoom(folder)) throw diskIsFull()
      const client = await backend.connect()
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
      let client: pg.Client
      let isOver = false
      const begin = async () => {
        client = new pg.Client(own)
        client.on('error', () => {})
        client.on('notification', ({ payload }) => fn(payload ?? ''))
        await client.connect()
        await client.query(`listen ${client.escapeIdentifier(channel)}`)
        client.on('end', again)
      }
      // The database starts anew after one of its processes has crashed.
      const again = () => {
        if (!isOver && !isClosing) setTimeout(() => begin().catch(again), AGAIN_MS)
      }
      await begin()
      return () => {
        isOver = true
        return client.end()
      }
    },
    close: async () => {
      isClosing = true
      // What is under way may end; what would take longer is broken off.
      await Promise.race([
        Promise.all([requests.end(), backend.end()]),
        new Promise((done) => setTimeout(done, LAST_MS)),
      ])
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
    async typed(sql, params) {
      const results = [await client.query(sql, params)].flat()
      return {
        rows: results.at(-1)?.rows ?? [],
        count: results.reduce((sum, { rowCount }) => sum + (rowCount ?? 0), 0),
      }
    },
  }
}

/** Whether so many more bytes leave the journal its room. */
export const hasRoom = (folder: string, bytes = 0) => {
  const { bavail, bsize } = statfsSync(folder)
  return bavail * bsize - bytes > ROOM
}

export const DISK_FULL = '53100'

/** As the database would say it itself, if it weren't too late for it then. */
export const diskIsFull = () =>
  Object.assign(new Error('The disk is full: nothing can be written'), { code: DISK_FULL })
