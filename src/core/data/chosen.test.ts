import { chosenAmong } from './chosen'

const [ann, ben] = [{ id: 'ann' }, { id: 'ben' }]

test.each([
  ['nobody is chosen', [ann, ben], null, null],
  ['nobody is chosen, whoever is still to come', null, null, null],
  ['who is drawn', [ann, ben], 'ben', ben],
  ['whose list is still to come', null, 'ben', undefined],
  ['who has gone from the list', [ann], 'ben', null],
  ['who was in a list that is empty by now', [], 'ben', null],
])('a form sends only to whom it shows: %s', (_, drawn, id, chosen) => {
  expect(chosenAmong(drawn, id)).toBe(chosen)
})
