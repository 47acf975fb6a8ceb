/*
 * Checks the emoji table together with the panel's items: looking emoji up, the newest emoji
 * version for an Android level, searching, toning, and the order of sections. Everything runs on
 * the real table, so the expected names and groups are tied to its data.
 */
import { DRAWABLE_ROWS, newestEmoji, rowFor } from '../emoji-table'
import { withTone } from '../emoji-text'
import { panelItems, searchRows } from './panel-items'

const found = (query: string) => searchRows(query).map(([emoji]) => emoji)
/**
 * Joins the cells of a section's rows into one list, so that expectations don't depend on where a
 * row breaks.
 */
const cellsOf = (items: ReturnType<typeof panelItems>, sec: string) =>
  items.flatMap((item) => (item.kind === 'row' && item.sec === sec ? item.cells : []))

test('every emoji has its own name, group and tones', () => {
  // The toned thumb gives the row of the plain one: the tone is no part of the table's key.
  expect(rowFor('👍🏽')?.slice(0, 5)).toEqual(['👍', 'thumbs up', 1, 0.6, true])
  expect(rowFor('❤')).toBe(rowFor('❤️'))
  expect(rowFor('🇵🇰')?.slice(1, 3)).toEqual(['flag: pakistan', 8])
  expect(rowFor('👩‍❤️‍👨')?.[4]).toBe(false)
  expect(rowFor('word')).toBeUndefined()
})

test.each([
  [36, 16],
  [35, 15.1],
  [32, 13.1],
  ['29', 12],
  [26, 11],
  [undefined, 11],
])('Android level %s draws emoji up to %s', (level, version) => {
  expect(newestEmoji(level)).toBe(version)
})

test('a search needs every word, in the name or beside it', () => {
  expect(found('  Red   HEART ')).toContain('❤️')
  expect(found('red heart')).not.toContain('💙')
  expect(found('happy')).toContain('😀')
  expect(found('tired')).toContain('🥱')
  expect(found('qqq')).toEqual([])
})

test('the default tone colours groups and finds, but not what was picked before', () => {
  // Both thumbs stay apart among the recent ones, although tone 5 is the default. The last check
  // matters because the list tells its lines by these keys.
  const items = panelItems('', ['👍', '👍🏽'], 5)
  expect(cellsOf(items, 'recent')).toEqual(['👍', '👍🏽'])
  expect(cellsOf(items, '1')).toContain(withTone('👍', 5))
  expect(cellsOf(panelItems('thumbs up', [], 2), 'search')).toEqual([withTone('👍', 2)])
  expect(new Set(items.map(({ key }) => key)).size).toBe(items.length)
})

test('only the newest of the recent ones stand first, and no section stands empty', () => {
  // Thirty are given and 24 come back, in the same order.
  const recent = DRAWABLE_ROWS.slice(0, 30).map(([emoji]) => emoji)
  expect(cellsOf(panelItems('', recent, 0), 'recent')).toEqual(recent.slice(0, 24))
  expect(panelItems('', [], 0)[0]).toMatchObject({ kind: 'head', sec: '0' })
})
