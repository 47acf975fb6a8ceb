import type { Person } from '@/core/data/people'
import { finder } from '@/core/find-words'
import type { LetterDraft } from '../letter-drafts'
import { type AddressBook, personName } from '../pen-friends/address-book'

/** So many people are found at a glance. */
const FEW = 8

export type To = Pick<LetterDraft, 'toId' | 'toName' | 'viaLink' | 'inReplyTo'>

/** The letter goes to somebody; an answer stays one only to whom it answers. */
export const toPerson = (letter: To, toId: string, toName: string): To => ({
  toId,
  toName,
  viaLink: false,
  inReplyTo: letter.toId === toId ? letter.inReplyTo : null,
})

export const BY_LINK: To = { toId: null, toName: null, viaLink: true, inReplyTo: null }

const finds = (typed: string) => {
  const holds = finder(typed)
  return (person: Person) => holds(personName(person, ''), person.username)
}

/** Who is offered, by what is typed. */
export function offered({ friends, circleMates }: Pick<AddressBook, 'friends' | 'circleMates'>, typed: string) {
  const isLong = friends.length + circleMates.length > FEW
  const isFound = finds(isLong ? typed : '')
  return { isLong, friends: friends.filter(isFound), circleMates: circleMates.filter(isFound) }
}
