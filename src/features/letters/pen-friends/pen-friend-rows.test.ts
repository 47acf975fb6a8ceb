import type { Person } from '@/core/data/people'
import type { AddressBook, Friendship } from './address-book'
import { penFriendRows } from './pen-friend-rows'

const person = (id: string) => ({ id, display_name: id, username: id }) as Person
const asked = (by: string, id: string, status: Friendship['status']): Friendship => ({
  id: `${id} and I`,
  requestedBy: by,
  status,
  person: person(id),
})

test('everybody stands once, and whoever is asked already is not offered again', () => {
  const [ann, ben, cleo] = [
    asked('ann', 'ann', 'pending'),
    asked('me', 'ben', 'accepted'),
    asked('me', 'cleo', 'pending'),
  ]
  const book: AddressBook = {
    friends: [ben.person],
    circleMates: [ann.person, cleo.person, person('dan')],
    incoming: [ann],
    outgoing: [cleo],
    byUser: new Map([ann, ben, cleo].map((one) => [one.person.id, one])),
  }
  expect(penFriendRows(book).map(({ id, kind }) => (kind === 'label' ? id : `${kind} ${id}`))).toEqual([
    'Asking to be pen friends',
    'asks ann',
    'Pen friends',
    'friend ben',
    'Waiting for an answer',
    'asked cleo',
    'From your circles',
    'mate dan',
  ])
})
