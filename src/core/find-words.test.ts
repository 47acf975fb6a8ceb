import { finder } from './find-words'

test.each([
  ['jose', 'José García', true],
  [' GARCIA  josé ', 'José García', true],
  ['Jose\u0301', 'jose', true],
  ['strasse', 'Straße', true],
  ['soren', 'Søren', true],
  ["o'neill", 'O’Neill', true],
  ['istanbul', 'İSTANBUL', true],
  ['@ana', 'ana_b', true],
  ['', 'Ana', true],
  ['jose maria', 'José García', false],
  ['か', 'が', false],
])('"%s" typed finds "%s": %s', (typed, text, found) => expect(finder(typed)(text, null)).toBe(found))
