/** The browser's twin, in IndexedDB: it has no small size limit to run into. */
let opened: Promise<IDBDatabase> | undefined

function database(): Promise<IDBDatabase> {
  opened ??= new Promise<IDBDatabase>((resolve, reject) => {
    const request = indexedDB.open('wendlow', 1)
    request.onupgradeneeded = () => request.result.createObjectStore('store')
    request.onsuccess = () => resolve(request.result)
    request.onerror = () => reject(request.error)
  }).catch((error) => {
    opened = undefined
    throw error
  })
  return opened
}

type Work<T> = (rows: IDBObjectStore) => IDBRequest<T> | undefined

function runOn<T>(db: IDBDatabase, mode: IDBTransactionMode, work: Work<T>): Promise<T> {
  return new Promise<T>((resolve, reject) => {
    const transaction = db.transaction('store', mode, { durability: 'strict' })
    const request = work(transaction.objectStore('store'))
    // Said outright, so that a page that closes right now still keeps what it wrote.
    transaction.commit()
    transaction.oncomplete = () => resolve(request?.result as T)
    transaction.onabort = () => reject(transaction.error)
    transaction.onerror = () => reject(transaction.error)
  })
}

/**
 * Runs one transaction; it has lasted once this resolves. Safari takes the connection from pages in the background, and tells it
 * in many ways: whatever failed runs once more, on a new one, unless there is no room. Nothing here is harmed by running twice.
 */
async function run<T>(mode: IDBTransactionMode, work: Work<T>): Promise<T> {
  const connection = database()
  const db = await connection
  try {
    return await runOn(db, mode, work)
  } catch (error) {
    if (error instanceof DOMException && error.name === 'QuotaExceededError') throw error
    if (opened === connection) {
      opened = undefined
      // What is under way on it still ends there.
      db.close()
    }
    return runOn(await database(), mode, work)
  }
}

export const keyValues = {
  async get(key: string): Promise<string | null> {
    return (await run<string | undefined>('readonly', (rows) => rows.get(key))) ?? null
  },

  async set(key: string, value: string): Promise<void> {
    await run('readwrite', (rows) => rows.put(value, key))
  },

  async setMany(entries: [key: string, value: string][]): Promise<void> {
    await run('readwrite', (rows) => {
      for (const [key, value] of entries) rows.put(value, key)
      return undefined
    })
  },

  async remove(...keys: string[]): Promise<void> {
    await run('readwrite', (rows) => {
      for (const key of keys) rows.delete(key)
      return undefined
    })
  },

  async keys(prefix = ''): Promise<string[]> {
    const keys = await run('readonly', (rows) => rows.getAllKeys())
    return keys.map(String).filter((key) => key.startsWith(prefix))
  },
}
