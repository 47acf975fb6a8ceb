import { readIntent } from './delete-intent'

test.each([
  ['{"uid":"a","at":5,"more":1}', { uid: 'a', at: 5 }],
  ['{"uid":"a","at":"5"}', null],
  ['{"at":5}', null],
  ['null', null],
  ['not json', null],
  [null, null],
])('%j reads as %j', (text, intent) => {
  expect(readIntent(text)).toEqual(intent)
})
