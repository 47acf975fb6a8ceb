/*
 * Checks `totpCode` against fixed moments, and `matchTotp` at the edges of its window.
 */
import { matchTotp, totpCode, totpStep } from './totp'

// The published test vectors of RFC 6238, shortened to six digits; their key is "12345678901234567890".
const SECRET = 'GEZDGNBVGY3TQOJQGEZDGNBVGY3TQOJQ'

test.each([
  [59, '287082'],
  [1111111109, '081804'],
  [1234567890, '005924'],
  [20000000000, '353130'],
])('at second %i the code is %s', (second, code) => {
  expect(totpCode(SECRET, totpStep(new Date(second * 1000)))).toBe(code)
})

test('a code counts for its own step and its neighbours, and only once', () => {
  const at = (second: number) => new Date(second * 1000)
  const code = totpCode(SECRET, totpStep(at(600)))
  expect(matchTotp(SECRET, code, at(600), 0)).toBe(20)
  // Second 645 is in step 21, so the code of step 20 still fits; 660 is in step 22, two steps on.
  expect(matchTotp(SECRET, code, at(645), 0)).toBe(20)
  expect(matchTotp(SECRET, code, at(660), 0)).toBeNull()
  expect(matchTotp(SECRET, code, at(600), 20)).toBeNull()
  // Five digits must give null, as `timingSafeEqual` would throw on unequal lengths.
  expect(matchTotp(SECRET, '12345', at(600), 0)).toBeNull()
})
