import { within } from '@/core/cut-text'
import type { DayItem } from '@/core/day/day-lines'
import { isoDay } from '@/core/days'
import { joinedList } from '@/core/joined-list'
import { type FriendPage, nextBirthday } from './friend-rules'

/** A page of the book with what the day added to it. */
export type DayFriend = Pick<
  FriendPage,
  'id' | 'name' | 'birthday_month' | 'birthday_day' | 'in_memory' | 'put_away_at' | 'created_at'
> & {
  /** Absent on a server without them. */
  friend_notes?: { kind: string; created_at: string }[]
  friend_mentions?: unknown[]
}

const NOTES: Record<string, [emoji: string, words: string]> = {
  note: ['✍️', 'Wrote about'],
  talked: ['💬', 'Talked with'],
  met: ['🤝', 'Met up with'],
  thanks: ['🌼', 'Grateful for'],
}

const line = (id: string, at: string | null, emoji: string, text: string, href: string): DayItem => ({
  id,
  kind: 'friend',
  at,
  emoji,
  text,
  href,
})

/** Of a friend and a kind the day's first note is told. */
function noteLines(friends: DayFriend[]): DayItem[] {
  const notes = friends
    .flatMap(({ id, name, friend_notes = [] }) => friend_notes.map((note) => ({ ...note, friend: id, name })))
    .sort((a, b) => Date.parse(a.created_at) - Date.parse(b.created_at))
  const told = new Map<string, DayItem>()
  for (const { kind, created_at, friend, name } of notes) {
    const id = `friend_${kind}:${friend}:${kind}`
    const look = NOTES[kind]
    if (look && !told.has(id)) told.set(id, line(id, created_at, look[0], `${look[1]} ${name}`, `/friend/${friend}`))
  }
  return [...told.values()]
}

function presentLine(friends: DayFriend[], day: string): DayItem[] {
  const present = friends.filter(({ friend_mentions, put_away_at }) => friend_mentions?.length && !put_away_at)
  const [first] = present
  if (!first) return []
  const names = joinedList(present.map(({ name }) => name))
  const id = `friend_in_day:${day}`
  if (present.length === 1) return [line(id, null, '👥', `${names} was in your day`, `/friend/${first.id}`)]
  return [line(id, null, '👥', `${names} were in your day`, '/friends')]
}

function birthdayLine(friend: DayFriend, day: string): DayItem[] {
  const birthday = friend.put_away_at ? null : nextBirthday(friend, new Date(`${day}T12:00:00`))
  if (!birthday || isoDay(birthday) !== day) return []
  const { id, name } = friend
  const [emoji, text] = friend.in_memory ? ['🕯️', `Remembering ${name}`] : ['🎂', `${within(name)}'s birthday`]
  return [{ ...line(`friend_birthday:${id}`, null, emoji, text, `/friend/${id}`), uncounted: true }]
}

/** Notes, new pages, who was there, and birthdays. */
export function friendLines(friends: DayFriend[], day: string): DayItem[] {
  const begun = friends.filter(({ created_at }) => isoDay(new Date(created_at)) === day)
  return [
    ...noteLines(friends),
    ...begun.map(({ id, name, created_at }) =>
      line(`friend_new:${id}`, created_at, '📖', `Started a page for ${name}`, `/friend/${id}`),
    ),
    ...presentLine(friends, day),
    ...friends.flatMap((friend) => birthdayLine(friend, day)),
  ]
}
