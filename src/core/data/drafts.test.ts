import { store } from '@/platform/store'
import { clearDraft, readDraft, writeDraft } from './drafts'

const aside = async (key: string) => {
  const keys = (await store.keys('wendlow:unreadable:')).filter((other) => other.endsWith(key))
  return Promise.all(keys.map(store.get))
}

test('a draft is read back until it is cleared, and a late write never brings it back', async () => {
  expect(await readDraft('a')).toBeNull()
  const writes = ['o', 'on', 'one'].map((text) => writeDraft('a', { text }))
  expect(await readDraft('a')).toEqual({ text: 'one' })
  expect(await Promise.all(writes)).toEqual([true, true, true])
  writeDraft('a', { text: 'once' })
  await clearDraft('a')
  expect(await readDraft('a')).toBeNull()
})

test('a draft that can not be read is set aside before the next one', async () => {
  await store.set('draft:cut', '{"text":"my wo')
  expect(await readDraft('cut')).toBeNull()
  await writeDraft('cut', 'new')
  await writeDraft('cut', 'newer')
  expect(await readDraft('cut')).toBe('newer')
  expect(await aside('cut')).toEqual(['{"text":"my wo'])
})

test('a draft that the phone could not give this time is not lost to the next one', async () => {
  await writeDraft('busy', 'old')
  const get = jest.spyOn(store, 'get').mockRejectedValue(new Error('busy'))
  expect(await readDraft('busy')).toBeNull()
  expect(await writeDraft('busy', 'new')).toBe(false)
  await clearDraft('busy')
  get.mockRestore()
  expect(await writeDraft('busy', 'new')).toBe(true)
  expect(await aside('busy')).toEqual(['"old"'])
})

test('a draft of an older version is found in its old place, until it is cleared', async () => {
  const key = 'wendlow:routine:note:ann:7'
  await store.set(key, '"old"')
  expect(await readDraft(key)).toBe('old')
  await writeDraft(key, 'new')
  expect(await readDraft(key)).toBe('new')
  await clearDraft(key)
  expect(await readDraft(key)).toBeNull()
})
