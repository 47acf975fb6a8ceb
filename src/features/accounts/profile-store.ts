import { backend } from '@/core/data/backend'
import { pauseWords } from '@/core/data/pause-words'
import { readOwnRow } from '@/core/data/people'
import type { Database } from '@/core/data/schema.gen'
import { callOver } from '@/core/data/write-over'
import { updateOne } from '@/core/data/writes'
import { showsPicture } from '@/core/files/photo-store'
import { uploadAvatar } from '@/core/files/photos'
import { pickPhotos } from '@/platform/photos'

/** A person's own row. It is there from the account's first moment; the app only ever changes it. */
export type UserProfile = {
  username: string
  /** The pen name. While it is empty the person hasn't been welcomed yet. */
  display_name: string
  bio: string | null
  avatar_url: string | null
  /** The drawing that stands in where there is no photo. Not there while the server knows no marks. */
  avatar_mark?: string | null
  created_at: string
  streak_days: number
  longest_streak: number
  is_private: boolean
  /** Read only where circles can't be given the private pages one by one. */
  share_private_with_circles: boolean
  match_opt_in: boolean
  journey_types: string[] | null
}

export type ProfileChange = Database['public']['Views']['users']['Update']

const COLUMNS =
  'username, display_name, bio, avatar_url, created_at, streak_days, longest_streak, is_private, share_private_with_circles, match_opt_in, journey_types'

/** Null without an error: there is no such row. `marks` tells whether the server stores drawn marks. */
export async function loadProfile(
  uid: string,
): Promise<{ profile: UserProfile | null; marks: boolean; failed: boolean }> {
  const { data, error, marks } = await readOwnRow(uid, COLUMNS)
  return { profile: data, marks, failed: !!error }
}

/** "taken": somebody else has the username. "paused": they say nothing new to others just now, here neither. */
export async function saveProfile(
  uid: string,
  change: ProfileChange,
): Promise<'saved' | 'taken' | 'paused' | 'failed'> {
  const saved = await updateOne('users', uid, change)
  if (saved.state === 'ready') return 'saved'
  if (saved.state === 'failed' && pauseWords(saved)) return 'paused'
  return saved.state === 'failed' && (saved.why === 'taken' || /duplicate|unique/i.test(saved.message))
    ? 'taken'
    : 'failed'
}

/** How somebody presents themselves in words. */
export type ProfileTexts = Pick<UserProfile, 'display_name' | 'bio'>

const trimmed = (texts: Partial<ProfileTexts>) =>
  Object.fromEntries(Object.entries(texts).map(([field, text]) => [field, text?.trim() ?? null])) as typeof texts

/** Saves what was changed of the words, unless others stand there than those that the person has `seen`. */
export const saveTexts = (uid: string, changes: Partial<ProfileTexts>, seen: readonly Partial<ProfileTexts>[]) =>
  callOver('users', uid, trimmed(changes), seen.map(trimmed), (words) => updateOne('users', uid, words))

/** Whether nobody else has a username; null when that can't be told. */
export async function isHandleFree(uid: string, handle: string): Promise<boolean | null> {
  const { data, error } = await backend.from('users').select('id').eq('username', handle).neq('id', uid).maybeSingle()
  return error ? null : data === null
}

let newest: object | null = null

/** The last picture counts, wherever it was chosen. Answers whether this one still is the last. */
export function choosePicture(): () => boolean {
  const mine = {}
  newest = mine
  return () => newest === mine
}

/** The chosen file shows no picture. */
export class UnreadablePhoto extends Error {}

/**
 * Lets the person choose a photo, cropped to a square, and stores it: its address, or null when they chose none.
 * `onPicked` is called before the upload. Rejects when the photo couldn't be stored.
 */
export async function pickAvatar(uid: string, onPicked: () => void): Promise<string | null> {
  const [photo] = await pickPhotos({ crop: [1, 1], quality: 0.85 })
  if (!photo) return null
  if (!showsPicture(photo)) throw new UnreadablePhoto()
  onPicked()
  const url = await uploadAvatar(photo.uri, uid)
  if (!url) throw new Error('The photo was not stored')
  return url
}
