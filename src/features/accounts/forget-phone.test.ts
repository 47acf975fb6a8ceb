/*
 * Checks what is counted as unsaved writing and what is removed from the phone when drafts or a
 * whole account are forgotten. Each test starts from the same stored keys, which belong to two
 * accounts or to the phone itself, and compares all the keys that are left with those expected to
 * stay.
 */
import { globSync, readFileSync } from 'node:fs'
import { writeDraft } from '@/core/data/drafts'
import { openDoor } from '@/core/session/door'
import { store } from '@/platform/store'
import { countDraftsOf, forgetAccountOnPhone, forgetDraftsOf } from './forget-phone'

const ME = 'aaaaaaaa-0000-4000-8000-000000000001'
const OTHER = 'bbbbbbbb-0000-4000-8000-000000000002'

const KEPT = {
  [`wendlow:diary:draft:${ME}:2026-05-01`]: '{"content":"Rain"}',
  [`wendlow:outbox:draft:${ME}`]: '[{"id":"1","kind":"diary_page"}]',
  [`wendlow:checkin:draft:${ME}`]: 'null',
  [`wendlow:unreadable:1:wendlow:diary:draft:${ME}:2026-04-01`]: '{"content":"Cut o',
  [`wendlow:friends:draft:${ME}:new`]: '{}',
  [`wendlow:copy:${ME}:today:profile`]: '{"value":1}',
  [`wendlow:routine:note:${ME}:7`]: '{"note":"Slow"}',
  [`wendlow-files:///outbox/${ME}/1.jpg`]: 'data:',
  [`wendlow:diary:draft:${OTHER}:2026-05-01`]: '{"content":"Sun"}',
  [`wendlow:copy:${OTHER}:today:profile`]: '{"value":2}',
  'wendlow.emojiUsage.v1': '{}',
  'wendlow:skin:photo-nudge': '{}',
  'wendlow.themeMode': 'dark',
}

const left = async () => (await store.keys()).sort()
const without = (gone: (key: string) => boolean) =>
  Object.keys(KEPT)
    .filter((key) => !gone(key))
    .sort()

beforeEach(async () => {
  openDoor(ME)
  // Emptied first, because `left` lists the whole store and a key from an earlier test would spoil
  // the comparison.
  await store.remove(...(await store.keys()))
  await store.setMany(Object.entries(KEPT))
})

test('counts what is written and not saved, the outbox included, and nobody else’s', async () => {
  expect(await countDraftsOf(ME)).toBe(3)
  expect(await countDraftsOf(OTHER)).toBe(1)
  expect(await countDraftsOf('')).toBe(0)
})

test('deleting the drafts takes the copies and waiting photos along', async () => {
  await forgetDraftsOf(ME)
  expect(await left()).toEqual(without((key) => key.includes(ME)))
})

test('what was deleted or switched without a connection is no writing, and still goes when the writing is deleted', async () => {
  const outbox = `wendlow:outbox:draft:${ME}`
  const deletion = { id: '2', kind: 'diary_unsend', isQuiet: true }
  await store.set(outbox, JSON.stringify([deletion, { id: '3', kind: 'day_choice', key: 'mood', data: false }]))
  // One less than the 3 above: an outbox with nothing but a quiet deletion and a day's choice
  // doesn't count.
  expect(await countDraftsOf(ME)).toBe(2)
  await store.set(outbox, JSON.stringify([{ id: '1', kind: 'diary_page' }, deletion]))
  await forgetDraftsOf(ME)
  // The page is dropped, but the deletion stays in the outbox, so forgetting drafts doesn't undo
  // it.
  expect(await store.get(outbox)).toBe(JSON.stringify([deletion]))
})

test('whatever a form calls its draft, it is counted and deleted', async () => {
  await store.remove(...(await store.keys()))
  const files = globSync('src/{core,features}/**/*.{ts,tsx}').filter((file) => !file.includes('.test.'))
  // Collects the draft keys from the source itself: template strings with a user id, in files that
  // mention drafts. The id becomes `ME`, while other placeholders stay as plain text, so a new
  // form is covered without being listed here.
  const keys = files.flatMap((file) => {
    const code = readFileSync(file, 'utf8')
    const found = /draft/i.test(code) ? code.match(/`[^`\n]*\$\{(?:\w+\.)?(?:uid|userId)\}[^`\n]*`/g) : null
    return (found ?? []).map((key) => key.slice(1, -1).replace(/\$\{(?:\w+\.)?(?:uid|userId)\}/, ME))
  })
  // Guards the search: if the pattern stopped matching, the checks below would pass with nothing
  // to check.
  expect(keys.length).toBeGreaterThan(30)
  for (const key of new Set(keys)) await writeDraft(key, { text: 'Rain' })
  expect(await countDraftsOf(ME)).toBe(new Set(keys).size)
  await forgetDraftsOf(ME)
  expect(await left()).toEqual([])
})

test('an account that is gone leaves only what belongs to the phone and to others', async () => {
  // Not among `KEPT`, so it would show up as an extra key if it were left behind.
  await store.set(`wendlow:habit-remind:index:${ME}`, '["7"]')
  await forgetAccountOnPhone(ME)
  // `wendlow.emojiUsage.v1` is not in this list: it goes with the account although its key holds
  // no id, whereas deleting only the drafts keeps it.
  const stays = [OTHER, 'wendlow:skin:photo-nudge', 'wendlow.themeMode']
  expect(await left()).toEqual(without((key) => !stays.some((part) => key.includes(part))))
})
