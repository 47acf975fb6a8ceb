import { initialOf } from '@/ui/avatar-mark'
import { initials } from './initials'

test.each([
  ['  amina   de la diallo ', 'AD', 'A'],
  ['élodie', 'É', 'É'],
  ['🌻 flora', '🌻F', '🌻'],
  ['   ', '?', '?'],
])('the letters of "%s"', (name, both, one) => {
  expect(initials(name)).toBe(both)
  expect(initialOf(name)).toBe(one)
})
