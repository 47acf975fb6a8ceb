/*
 * Runs a diary page with one photo through the outbox against the real backend, with a fetch that
 * lets the first insert through but loses its answer. The outbox must then send again what the
 * server already holds, and the end state is read back from the table and the storage bucket.
 */
import { backend } from '@/core/data/backend'
import { flushOutbox, outboxOf, registerSender } from '@/core/data/outbox'
import { isoDay } from '@/core/days'
import { newPerson } from '../../../../backend/testing'
import { sendPage } from '../diary/page-sending'
import { numbersAsText, queuePage } from '../page-store'

const realFetch = globalThis.fetch
afterEach(() => {
  globalThis.fetch = realFetch
})
afterAll(() => backend.auth.stopAutoRefresh())

test('a waiting page sends its photo once, though the answer about it got lost', async () => {
  const me = await newPerson()
  await backend.auth.signInWithPassword(me)
  const date = isoDay(new Date())
  registerSender('diary_page', sendPage)
  let lost = 0
  globalThis.fetch = async (input, init) => {
    const answer = await realFetch(input, init)
    // The request has already been answered here, so the row can exist although the caller sees a
    // network failure. The pattern has an underscore and so leaves uploads to the bucket
    // "journal-media" alone.
    if (init?.method === 'POST' && /journal_media/.test(String(input)) && lost++ === 0)
      throw new TypeError('fetch failed')
    return answer
  }
  const numbers = Object.fromEntries(Object.keys(numbersAsText(null)).map((k) => [k, null])) as never
  await queuePage(me.id, date, {
    page: { content: '<p>A walk</p>', mood: null, is_published: false, comment_mode: 'both' },
    numbers,
    base: null,
    photos: ['data:image/png;base64,iVBORw0KGgo='],
  })
  // Repeats until nothing waits, at most 20 times with 100 ms between, so a stuck item ends in a
  // failed expectation, not an endless loop.
  for (let n = 0; n < 20 && (await outboxOf(me.id)).length > 0; n += 1) {
    await flushOutbox(me.id)
    await new Promise((d) => setTimeout(d, 100))
  }
  const { data } = await me.client.from('journal_media').select('url').eq('user_id', me.id)
  const files = await Promise.all(
    (data ?? []).map(async ({ url }) => (await me.client.storage.from('journal-media').download(url)).error === null),
  )
  expect([data?.length, files]).toEqual([1, [true]])
})
