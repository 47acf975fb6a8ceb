import { isId, uuidv4 } from './ids'

test.each([
  ['with what the phone brings', globalThis.crypto],
  ['where it brings nothing', undefined],
])('ids are unique and in the form that the server takes, %s', (_, crypto) => {
  const before = Object.getOwnPropertyDescriptor(globalThis, 'crypto') as PropertyDescriptor
  Object.defineProperty(globalThis, 'crypto', { value: crypto, configurable: true })
  const ids = Array.from({ length: 2000 }, uuidv4)
  Object.defineProperty(globalThis, 'crypto', before)
  expect(new Set(ids).size).toBe(ids.length)
  expect(ids.filter((id) => !isId(id) || !/^.{14}4.{4}[89ab]/.test(id))).toEqual([])
})
