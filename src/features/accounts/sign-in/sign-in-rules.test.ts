import { extractParam, isCode, isEmail, isJustSent, isPassword, plainError } from './sign-in-rules'

test.each([
  ['noor@example.com', true],
  ['  noor@example.com ', true],
  ['mail noor@example.com', true],
  ['noor@example', false],
  ['@example.com', false],
])('%j is an address: %s', (text, is) => {
  expect(isEmail(text)).toBe(is)
})

test.each([
  ['12345', false],
  [' 123456 ', true],
  ['1234567890', true],
  ['12345678901', false],
  ['123 456', false],
])('%j is a code: %s', (text, is) => {
  expect(isCode(text)).toBe(is)
})

test('a password counts as it is typed, blanks among it', () => {
  expect(isPassword('  a   ')).toBe(true)
  expect(isPassword('abcde')).toBe(false)
})

test.each([
  [{ message: 'Invalid login credentials', status: 429 }, 'login.err.credentials'],
  [{ code: 'email_not_confirmed' }, 'login.err.unconfirmed'],
  [{ message: 'User already registered' }, 'login.err.exists'],
  [{ code: 'over_email_send_rate_limit' }, 'login.err.tooMany'],
  [{ message: 'Slow down', status: 429 }, 'login.err.tooMany'],
  [{ message: 'Password should be longer' }, 'login.err.weak'],
  [{ message: 'Unable to validate email address: invalid format' }, 'login.err.email'],
  [{ message: 'Failed to fetch', status: 0 }, 'login.err.offline'],
  [{ message: '', status: 0 }, 'login.err.offline'],
  [{ name: 'QuotaExceededError', code: 22, message: '' }, 'login.err.full'],
  [{ message: 'Error code 13: database or disk is full' }, 'login.err.full'],
  [{ message: 'Something odd', status: 500 }, 'login.err.other'],
  [null, 'login.err.other'],
])('%j reads as %s', (error, key) => {
  expect(plainError(error)).toBe(key)
})

test.each([
  ['For security purposes, you can only request this after 41 seconds.', true],
  ['email rate limit exceeded', false],
])('%j means that a code is on its way: %s', (message, is) => {
  expect(isJustSent({ code: 'over_email_send_rate_limit', message })).toBe(is)
})

test.each([
  ['app://auth-callback?code=a%2Fb&x=1', 'code', 'a/b'],
  ['app://auth-callback#access_token=t&refresh_token=r', 'refresh_token', 'r'],
  ['app://auth-callback?code=&x=1', 'code', null],
  ['app://auth-callback?barcode=1', 'code', null],
  ['app://auth-callback?code=1#code=2', 'code', '1'],
])('of %s, %s is %j', (url, name, value) => {
  expect(extractParam(url, name)).toBe(value)
})
