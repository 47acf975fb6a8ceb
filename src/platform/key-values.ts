import { openDatabaseAsync, type SQLiteDatabase } from 'expo-sqlite'

/** What `store` stands on. */
let opened: Promise<SQLiteDatabase> | undefined

function database(): Promise<SQLiteDatabase> {
  opened ??= open().catch((error) => {
    opened = undefined
    throw error
  })
  return opened
}

async function open(): Promise<SQLiteDatabase> {
  const db = await openDatabaseAsync('wendlow.store')
  // A widget or a notification's button may run beside the open app: whoever writes second waits instead of failing.
  await db.execAsync(`PRAGMA busy_timeout = 5000; PRAGMA journal_mode = WAL;
    CREATE TABLE IF NOT EXISTS storage (key TEXT PRIMARY KEY NOT NULL, value TEXT NOT NULL)`)
  return db
}

const places = (count: number, place: string) => Array(count).fill(place).join()

async function setMany(entries: [key: string, value: string][]): Promise<void> {
  if (entries.length === 0) return
  const sql = `INSERT INTO storage (key, value) VALUES ${places(entries.length, '(?, ?)')}
    ON CONFLICT (key) DO UPDATE SET value = excluded.value`
  await (await database()).runAsync(sql, entries.flat())
}

export const keyValues = {
  async get(key: string): Promise<string | null> {
    const db = await database()
    const row = await db.getFirstAsync<{ value: string }>('SELECT value FROM storage WHERE key = ?', key)
    return row?.value ?? null
  },

  set: (key: string, value: string): Promise<void> => setMany([[key, value]]),

  setMany,

  async remove(...keys: string[]): Promise<void> {
    if (keys.length === 0) return
    await (await database()).runAsync(`DELETE FROM storage WHERE key IN (${places(keys.length, '?')})`, keys)
  },

  async keys(prefix = ''): Promise<string[]> {
    const rows = await (await database()).getAllAsync<{ key: string }>('SELECT key FROM storage')
    return rows.map(({ key }) => key).filter((key) => key.startsWith(prefix))
  },
}
