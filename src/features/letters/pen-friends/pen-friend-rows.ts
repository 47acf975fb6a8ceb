import type { Person } from '@/core/data/people'
import type { AddressBook, Friendship } from './address-book'

export type PenFriendRow = { id: string } & (
  | { kind: 'label'; text: string }
  | { kind: 'asks' | 'friend' | 'asked'; person: Person; friendship: Friendship }
  | { kind: 'mate'; person: Person }
)

const section = (text: string, rows: PenFriendRow[]): PenFriendRow[] =>
  rows.length > 0 ? [{ id: text, kind: 'label', text }, ...rows] : []

/** Everybody on the page of one's pen friends, below their headings. */
export function penFriendRows({ friends, circleMates, incoming, outgoing, byUser }: AddressBook): PenFriendRow[] {
  const as = (kind: 'asks' | 'friend' | 'asked', some: Friendship[]) =>
    some.map((friendship) => ({ id: friendship.person.id, kind, person: friendship.person, friendship }))
  const accepted = friends.map(({ id }) => byUser.get(id)).filter((one) => one !== undefined)
  const mates = circleMates.filter(({ id }) => !byUser.has(id))
  return [
    ...section('Asking to be pen friends', as('asks', incoming)),
    ...section('Pen friends', as('friend', accepted)),
    ...section('Waiting for an answer', as('asked', outgoing)),
    ...section(
      'From your circles',
      mates.map((person) => ({ id: person.id, kind: 'mate', person })),
    ),
  ]
}
