/** The browser's twin, in IndexedDB: it has no small size limit to run into. */
let opened: Promise<IDBDatabase> | undefined

/** Safari has left this question without any answer. One that is asked after it may get it. */
const ANSWER_MS = 5000

/** A store that has just begun may fail at first. */
const PAUSE_MS = 300

/**
 * Where the system ended Safari's store while the page lay in the background, a page finds it no more until it is loaded anew. An
 * empty frame in it does. The last few stay, as their answers may be on the way.
 */
const frames: HTMLIFrameElement[] = []

function layFrame() {
  if (!globalThis.document) return
  if (frames.length > 5) frames.shift()?.remove()
  const frame = document.createElement('iframe')
  frame.hidden = true
  document.body.append(frame)
  frames.push(frame)
}

function database(): Promise<IDBDatabase> {
  opened ??= new Promise<IDBDatabase>((resolve, reject) => {
    let isOver = false
    const end = () => {
      isOver = true
      clearInterval(timer)
    }
    const ask = () => {
      const request = (frames.at(-1)?.contentWindow ?? globalThis).indexedDB.open('wendlow', 1)
      request.onupgradeneeded = () => request.result.createObjectStore('store')
      request.onsuccess = () => {
        if (isOver) request.result.close()
        end()
        resolve(request.result)
      }
      request.onerror = () => {
        end()
        reject(request.error)
      }
    }
    ask()
    // The first answer counts, whichever question it is to: a store that is merely slow would seem to hold nobody's session.
    const timer = setInterval(() => {
      layFrame()
      ask()
    }, ANSWER_MS)
  }).catch(async (error) => {
    layFrame()
    await new Promise((resolve) => setTimeout(resolve, PAUSE_MS))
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
    // In Firefox only the request itself knows that there was no room.
    transaction.onerror = ({ target }) => reject((target as IDBRequest).error)
    transaction.onabort = () => reject(transaction.error)
  })
}

/**
 * Runs one transaction; it has lasted once this resolves. Safari takes the connection from pages in the background, and tells it
 * in many ways: whatever failed runs again on a new one, which may fail at first as well. Only where there is no room it doesn't.
 */
async function run<T>(mode: IDBTransactionMode, work: Work<T>, tries = 3): Promise<T> {
  const connection = database()
  try {
    return await runOn(await connection, mode, work)
  } catch (error) {
    const isFull = (error as Error | null)?.name === 'QuotaExceededError'
    if (isFull || tries === 1) throw error
    if (opened === connection) {
      opened = undefined
      // What is under way on it still ends there.
      void connection.then((db) => db.close())
    }
    return run(mode, work, tries - 1)
  }
}

/** What the writes under way leave behind. One that runs again may be older than what is stored by then. */
const newest = new Map<string, string | null>()
let underWay = 0

async function write(entries: [key: string, value: string | null][]): Promise<void> {
  for (const [key, value] of entries) newest.set(key, value)
  underWay += 1
  try {
    await run('readwrite', (rows) => {
      for (const [key] of entries) {
        const value = newest.get(key) ?? null
        if (value === null) rows.delete(key)
        else rows.put(value, key)
      }
      return undefined
    })
  } finally {
    underWay -= 1
    if (underWay === 0) newest.clear()
  }
}

export const keyValues = {
  async get(key: string): Promise<string | null> {
    return (await run<string | undefined>('readonly', (rows) => rows.get(key))) ?? null
  },

  set: (key: string, value: string): Promise<void> => write([[key, value]]),

  setMany: (entries: [key: string, value: string][]): Promise<void> => write(entries),

  remove: (...keys: string[]): Promise<void> => write(keys.map((key) => [key, null])),

  async keys(prefix = ''): Promise<string[]> {
    const keys = await run('readonly', (rows) => rows.getAllKeys())
    return keys.map(String).filter((key) => key.startsWith(prefix))
  },
}
