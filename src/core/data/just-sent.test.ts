import { noteSent, withJustSent } from './just-sent'

test('a page that has just gone out is missed by nobody until the diary is read again', () => {
  const page = { id: '1', kind: 'diary_page', key: '2026-03-05', queuedAt: '', tries: 0, held: false, data: null }
  const before = Date.now() - 1
  noteSent('ann', page)
  expect(withJustSent('ann', [], before)).toEqual([page])
  // Written once more, and waiting again.
  const next = [{ ...page, id: '2' }]
  expect(withJustSent('ann', next, before)).toBe(next)
  expect(withJustSent('ann', [], Date.now() + 1)).toEqual([])
  expect(withJustSent('ben', [], before)).toEqual([])
})
