import type { Page } from 'playwright-core'

export type Notice = { at: number; content: { title: string; body: string } }

/** What the app has laid, the next one first. */
export const laid = (page: Page): Promise<Notice[]> =>
  page.evaluate(async () => {
    const opening = indexedDB.open('wendlow')
    const db = await new Promise<IDBDatabase>((done) => {
      opening.onsuccess = () => done(opening.result)
    })
    const range = IDBKeyRange.bound('wendlow.browser.notice:', 'wendlow.browser.notice;')
    const reading = db.transaction('store').objectStore('store').getAll(range)
    await new Promise((done) => {
      reading.onsuccess = done
    })
    db.close()
    return reading.result.map((text) => JSON.parse(text)).sort((a, b) => a.at - b.at)
  })

/** The person changes their mind in the phone's own settings. */
export async function allowNotices() {
  const opening = indexedDB.open('wendlow')
  const db = await new Promise<IDBDatabase>((done) => {
    opening.onsuccess = () => done(opening.result)
  })
  const writing = db.transaction('store', 'readwrite')
  writing.objectStore('store').put('granted', 'wendlow.browser.notices')
  await new Promise((done) => {
    writing.oncomplete = done
  })
  db.close()
}

/** Whether the phone has stored something under a key that begins so. */
export const keeps = (page: Page, start: string): Promise<boolean> =>
  page.evaluate(async (start) => {
    const opening = indexedDB.open('wendlow')
    const db = await new Promise<IDBDatabase>((done) => {
      opening.onsuccess = () => done(opening.result)
    })
    const reading = db.transaction('store').objectStore('store').getAllKeys()
    await new Promise((done) => {
      reading.onsuccess = done
    })
    db.close()
    return reading.result.some((key) => String(key).startsWith(start))
  }, start)

const PATIENCE_MS = 20_000

export async function until<T>(read: () => Promise<T>, holds: (value: T) => boolean): Promise<T> {
  for (const end = Date.now() + PATIENCE_MS; ; ) {
    const value = await read()
    if (holds(value)) return value
    if (Date.now() > end) throw new Error(`It is still ${JSON.stringify(value)?.slice(0, 500)}`)
    await new Promise((done) => setTimeout(done, 100))
  }
}
