import { plainCode } from '@/core/numbers'
import type { ProfileChange, UserProfile } from '../profile-store'
import { HABIT_TEMPLATES, JOURNEYS, type JourneyKey } from './journeys'

export const HANDLE_MIN = 3
export const HANDLE_MAX = 20

/** A username as it is stored, whatever was typed. */
export const normalHandle = (text: string): string =>
  plainCode(text)
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '')
    .slice(0, HANDLE_MAX)

/** The same name for somebody who comes later: a few figures behind it. */
export const nextHandle = (handle: string, random = Math.random()): string =>
  `${handle.replace(/\d+$/, '').slice(0, HANDLE_MAX - 4)}${Math.floor(1000 + random * 9000)}`

// A new account comes with a name and a username that nobody chose.
const isPlaceholderName = (name: string, email: string) => name === email.split('@')[0]
const isPlaceholderHandle = (handle: string) => /^user_[0-9a-f]{8}$/.test(handle)

/** The name and the username that a person has chosen before; empty texts where they haven't. */
export function chosenBefore(profile: Pick<UserProfile, 'display_name' | 'username'>, email: string) {
  const name = profile.display_name ?? ''
  const handle = normalHandle(profile.username ?? '')
  return {
    name: isPlaceholderName(name, email) ? '' : name,
    handle: isPlaceholderHandle(handle) ? '' : handle,
  }
}

/** What the server last said of a username; `free` is null when it couldn't be asked. */
export type HandleCheck = { handle: string; free: boolean | null }

export type HandleStatus = 'idle' | 'checking' | 'available' | 'taken' | 'unsure'

export function handleStatus(handle: string, own: string, last: HandleCheck | null): HandleStatus {
  if (handle.length < HANDLE_MIN) return 'idle'
  if (handle === own) return 'available'
  if (last?.handle !== handle) return 'checking'
  if (last.free === null) return 'unsure'
  return last.free ? 'available' : 'taken'
}

export type Answers = {
  name: string
  handle: string
  photo: string | null
  mark: string | null
  journeys: JourneyKey[]
  /** Who may open the profile. */
  visibility: 'me' | 'all'
  suggestCircles: boolean
  habits: JourneyKey[]
}

export const NO_ANSWERS: Answers = {
  name: '',
  handle: '',
  photo: null,
  mark: null,
  journeys: [],
  visibility: 'me',
  suggestCircles: false,
  habits: [],
}

/** Adds a key to the end of a list, or takes it out. */
export const toggled = <T>(list: T[], key: T): T[] =>
  list.includes(key) ? list.filter((other) => other !== key) : [...list, key]

/** A habit counts only while its journey is chosen: no other one can be seen, and so taken back. */
export const chosenHabits = ({ habits, journeys }: Answers): JourneyKey[] =>
  habits.filter((key) => journeys.includes(key))

export const knownJourneys = (keys: string[] | null): JourneyKey[] =>
  (keys ?? []).filter((key): key is JourneyKey => JOURNEYS.some((journey) => journey.key === key))

/** `marks`: the server stores drawn marks. `hadPhoto`: there was a photo before, which a mark or letter replaces. */
export function profileOf(answers: Answers, { marks, hadPhoto }: { marks: boolean; hadPhoto: boolean }): ProfileChange {
  const { name, handle, photo, mark, journeys, visibility, suggestCircles } = answers
  return {
    display_name: name.trim(),
    username: handle,
    ...(photo ? { avatar_url: photo } : marks && hadPhoto && { avatar_url: null }),
    ...(marks && { avatar_mark: photo ? null : mark }),
    journey_types: journeys,
    is_private: visibility !== 'all',
    match_opt_in: suggestCircles,
  }
}

export const habitRows = (uid: string, keys: JourneyKey[], nameOf: (key: JourneyKey) => string) =>
  keys.map((key, place) => {
    const { icon, frequency, days } = HABIT_TEMPLATES[key]
    return {
      user_id: uid,
      name: nameOf(key),
      icon,
      color: 'amber',
      frequency,
      custom_days: days,
      is_public: false,
      sort_order: place,
    }
  })
