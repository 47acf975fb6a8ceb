import { typedWords } from './typed-words'

test('typed words are cut at commas and lines, in small letters, each once', () => {
  expect(typedWords(' Buy NOW, x, pills,, buy  now \r\nfree\tmoney\n')).toEqual(['buy now', 'pills', 'free money'])
})
