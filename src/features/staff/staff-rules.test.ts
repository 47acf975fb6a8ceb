import { inForce, type Restriction } from './member/member-store'
import { textOf } from './staff-words'

const NOW = Date.parse('2026-12-24T12:00:00Z')
const pause = (kind: Restriction['kind'], more: Partial<Restriction>): Restriction => ({
  id: kind,
  kind,
  reason: null,
  starts_at: '2026-12-01T00:00:00Z',
  ends_at: null,
  created_at: '2026-12-01T00:00:00Z',
  lifted_at: null,
  ...more,
})

test('of several pauses the one in force that lasts longest is shown', () => {
  const short = pause('timeout', { ends_at: '2026-12-25T00:00:00Z' })
  const over = pause('suspend', { ends_at: '2026-12-20T00:00:00Z' })
  const ban = pause('ban', {})
  expect(inForce([short, over, ban, pause('warn', {})], NOW)).toBe(ban)
  expect(inForce([over, short, pause('ban', { lifted_at: '2026-12-02T00:00:00Z' })], NOW)).toBe(short)
  expect(inForce([over, pause('ban', { starts_at: '2027-01-01T00:00:00Z' })], NOW)).toBeNull()
  const laid = pause('ban', { starts_at: '2026-12-24T12:00:30Z', created_at: '2026-12-24T12:00:30Z' })
  expect(inForce([laid], NOW)).toBe(laid)
})

test('staff read what others read, also where it looks like a tag', () => {
  expect(textOf('circle_message', '<come to me>')).toBe('<come to me>')
  expect(textOf('entry', '<p>One</p><p>Two</p>')).toBe('One\nTwo')
})
