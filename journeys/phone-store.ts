import type { Page } from 'playwright-core'
import { until } from './notices.ts'

/** All that the phone holds in its key-value store. */
export const storeOf = (page: Page): Promise<[key: string, value: string][]> =>
  page.evaluate(async () => {
    const opening = indexedDB.open('wendlow')
    const db = await new Promise<IDBDatabase>((done) => {
      opening.onsuccess = () => done(opening.result)
    })
    const rows = db.transaction('store').objectStore('store')
    const [keys, values] = [rows.getAllKeys(), rows.getAll()]
    await new Promise((done) => {
      values.onsuccess = done
    })
    db.close()
    return keys.result.map((key, at): [string, string] => [String(key), String(values.result[at])])
  })

/** Until what was typed lies on the phone, as it does a moment after the last word: from then on the app may be gone. */
export const untilKept = (page: Page, words: string) =>
  until(
    () => storeOf(page),
    (entries) => entries.some(([, value]) => value.includes(words)),
  )
