import { type Answer, ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { changed } from '@/core/data/changed'
import { surely } from '@/core/data/last-press'
import type { Person } from '@/core/data/people'
import { deleteOne, rowName } from '@/core/data/writes'
import { plainLetters } from '@/core/find-words'

export type Friendship = {
  id: string
  /** Who asked. */
  requestedBy: string
  status: 'pending' | 'accepted' | 'declined'
  person: Person
}

/** Whom somebody can write to, and who asks or was asked to be pen friends. All lists are by name. */
export type AddressBook = {
  friends: Person[]
  /** From one's circles, without the pen friends. */
  circleMates: Person[]
  incoming: Friendship[]
  outgoing: Friendship[]
  /** By the other person. Without whom one refused, and who refused oneself. */
  byUser: Map<string, Friendship>
}

const PERSON = 'id, username, display_name, avatar_url, avatar_mark'

export const personName = (
  person: Pick<Person, 'display_name' | 'username'> | null | undefined,
  otherwise = 'someone',
) => person?.display_name || person?.username || otherwise

const byName = (a: Person, b: Person) => personName(a).localeCompare(personName(b))

// biome-ignore lint/suspicious/noExplicitAny: both ends are people, and the client's types know only one of the two
type Row = any

const friendshipOf = (uid: string, row: Row): Friendship | null => {
  const person: Person | null = row.a?.id === uid ? row.b : row.a
  return person && { id: row.id, requestedBy: row.requested_by, status: row.status, person }
}

const COLUMNS = `id, requested_by, status, a:users!user_a(${PERSON}), b:users!user_b(${PERSON})`

/** Pen friends and circle mates, asked for at once. */
export async function loadAddressBook(uid: string): Promise<Answer<AddressBook>> {
  const [rows, mates] = await Promise.all([
    ask<Row[]>(backend.from('friendships').select(COLUMNS).order('created_at')),
    ask<Row[]>(backend.rpc('circle_mates')),
  ])
  if (rows.state !== 'ready') return rows
  if (mates.state === 'failed') return mates
  const all = rows.value.map((row) => friendshipOf(uid, row)).filter((one) => one !== null)
  const friends = all.filter(({ status }) => status === 'accepted').map(({ person }) => person)
  const pending = all.filter(({ status }) => status === 'pending')
  const known = new Set(friends.map(({ id }) => id))
  return {
    state: 'ready',
    value: {
      friends: friends.sort(byName),
      circleMates: (mates.state === 'ready' ? (mates.value as Person[]) : [])
        .filter(({ id }) => !known.has(id))
        .sort(byName),
      incoming: pending.filter(({ requestedBy }) => requestedBy !== uid),
      outgoing: pending.filter(({ requestedBy }) => requestedBy === uid),
      byUser: new Map(all.filter(({ status }) => status !== 'declined').map((one) => [one.person.id, one])),
    },
  }
}

export type Asked = 'requested' | 'accepted' | 'already_friends' | 'already_requested' | 'blocked' | 'not_found'

/** Asks somebody to be pen friends. */
export async function askFriend(username: string): Promise<Answer<Asked>> {
  const answer = await surely(`ask ${username}`, () => ask(backend.rpc('request_friend', { _username: username })))
  if (answer.state === 'ready') changed('friendships')
  return answer as Answer<Asked>
}

/** What was said to having asked somebody. */
export const askResultMessage = (asked: Asked, name: string): string =>
  ({
    requested: `Asked. ${name} will see your request.`,
    accepted: `You and ${name} are pen friends now.`,
    already_friends: `You and ${name} are already pen friends.`,
    already_requested: `You already asked. It is waiting for ${name}.`,
    blocked: 'You cannot connect with this person.',
    not_found: 'Could not find that person.',
  })[asked]

export const ASK_FAILED = 'Could not send that. Check your connection and try again.'

/** Yes or "not now". "gone": they have taken their question back. */
export async function answerFriend(id: string, accept: boolean): Promise<Answer<true>> {
  const answer = await surely(rowName('friendships', { id }), () =>
    ask(backend.rpc('respond_friend', { _friendship_id: id, _accept: accept })),
  )
  if (answer.state !== 'ready') return answer
  changed('friendships')
  return answer.value === (accept ? 'accepted' : 'declined')
    ? { state: 'ready', value: true }
    : { state: 'failed', why: 'gone', message: '', code: '' }
}

/** Stops being pen friends, or takes one's question back: not the friendship, where the other one has said yes meanwhile. */
export const endFriendship = ({ id, status }: Friendship) => deleteOne('friendships', { id, status })

/** The one pen friend whom a typed name means: by the whole name, the username or the first name. */
export function penFriendNamed(typed: string, friends: readonly Person[]): Person | null {
  const key = plainLetters(typed.trim().replace(/^@/, ''))
  if (!key) return null
  const nameOf = (person: Person) => plainLetters((person.display_name ?? '').trim())
  const named = friends.filter((friend) => nameOf(friend) === key)
  if (named.length > 0) return named.length === 1 ? (named[0] ?? null) : null
  const byUsername = friends.find(({ username }) => username.toLowerCase() === key)
  if (byUsername) return byUsername
  const first = friends.filter((friend) => nameOf(friend).split(/\s+/)[0] === key)
  return first.length === 1 ? (first[0] ?? null) : null
}
