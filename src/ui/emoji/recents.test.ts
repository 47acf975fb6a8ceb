import { store } from '@/platform/store'
import { countPick, keepPick, readUsage, usageLists } from './recents'

test('lists what was picked last, and what was picked most', () => {
  const picks = ['👍', '👍', '👍', '👍🏽', '😀']
  const usage = picks.reduce((all, emoji, at) => countPick(all, emoji, at), {})
  expect(usageLists(usage)).toEqual({
    recentEmojis: ['😀', '👍🏽', '👍'],
    frequentEmojis: ['👍', '😀', '👍🏽'],
  })
})

test.each([null, '', 'no json', '[]', '5', 'null', '{"👍":null,"😀":{"emoji":"😀"}}'])(
  'reads %j as nothing',
  (stored) => {
    expect(readUsage(stored)).toEqual({})
  },
)

test('picks of two open pickers are all kept', async () => {
  await Promise.all(['🔥', '🌱', '🔥'].map((emoji, at) => keepPick(emoji, at)))
  const stored = readUsage(await store.get('wendlow.emojiUsage.v1'))
  expect(Object.values(stored).map(({ emoji, count }) => `${emoji}${count}`)).toEqual(['🔥2', '🌱1'])
})
