import { ask } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import { surely } from '@/core/data/last-press'
import { isMissingSchema } from '@/core/data/missing-growth'
import { updateOne } from '@/core/data/writes'

/** The most badges that a profile shows. */
export const SHOWCASE_MAX = 3

/** Retired on every server, whatever it says. */
const RETIRED_BADGES = ['social_motivator', 'social_builder']

/** What the app draws for the server's icons; a ribbon for all others. */
export const BADGE_ICONS = {
  BookOpen: 'book',
  Briefcase: 'briefcase',
  Dumbbell: 'barbell',
  Flag: 'flag',
  Flame: 'flame',
  Heart: 'heart',
  Layers: 'layers',
  Target: 'locate',
  ThumbsUp: 'thumbs-up',
  Trophy: 'trophy',
  Users: 'people',
} as const

export const badgeIcon = (icon: string) =>
  Object.hasOwn(BADGE_ICONS, icon) ? BADGE_ICONS[icon as keyof typeof BADGE_ICONS] : 'ribbon'

export type ShownBadge = {
  id: string
  name: string
  description: string
  icon: string
  color: string
  earnedAt: string
}

/** A badge that the person has earned. */
export type Badge = ShownBadge & {
  rarity: string
  /** On their profile. */
  featured: boolean
  /** It can't be shown any more. */
  retired: boolean
}

type Row = {
  badge_id: string
  earned_at: string
  is_featured: boolean
  badges: {
    name: string
    description: string
    icon: string
    color: string
    rarity: string | null
    retired?: boolean
  } | null
}

/** One's badges, the newest first. `showcaseReady`: the server lets them be shown on a profile. */
export async function loadMyBadges(
  userId: string,
): Promise<{ badges: Badge[]; failed: boolean; showcaseReady: boolean }> {
  const read = (more: string) =>
    ask(
      backend
        .from('user_badges')
        .select(`badge_id, earned_at, is_featured, badges(name, description, icon, color, rarity${more})`)
        .eq('user_id', userId)
        .order('earned_at', { ascending: false })
        .order('badge_id')
        .returns<Row[]>(),
      isMissingSchema,
    )
  const newest = await read(', retired')
  const answer = newest.state === 'missing' ? await read('') : newest
  if (answer.state !== 'ready') return { badges: [], failed: true, showcaseReady: false }
  const badges = answer.value.flatMap(({ badge_id: id, earned_at: earnedAt, is_featured, badges: badge }): Badge[] => {
    if (!badge) return []
    const retired = badge.retired === true || RETIRED_BADGES.includes(id)
    return [{ ...badge, id, earnedAt, rarity: badge.rarity ?? 'common', retired, featured: !retired && is_featured }]
  })
  return { badges, failed: false, showcaseReady: newest.state === 'ready' }
}

export const LIMIT_WORDS = `You can show up to ${SHOWCASE_MAX} badges.`
const NOT_SAVED = "Couldn't save that. Check your connection and try again."
const REFUSALS: Record<string, string> = { '23514': LIMIT_WORDS, '22023': 'That badge can no longer be shown.' }

/** Shows a badge on one's profile, or no longer. Answers the sentence of a failure. */
export async function setFeatured(userId: string, id: string, on: boolean): Promise<string | null> {
  const badge = { user_id: userId, badge_id: id }
  const answer = await surely(`badge ${id}`, () => updateOne('user_badges', badge, { is_featured: on }))
  if (answer.state === 'ready') return null
  return (answer.state === 'failed' && REFUSALS[answer.code]) || NOT_SAVED
}

/** The badges that somebody shows on their profile. */
export async function readShowcase(userId: string): Promise<{ badges: ShownBadge[]; failed: boolean }> {
  const answer = await ask(backend.rpc('showcased_badges', { _user_id: userId }), (error) =>
    ['PGRST202', '42883'].includes(error?.code ?? ''),
  )
  if (answer.state !== 'ready') return { badges: [], failed: answer.state === 'failed' }
  const badges = answer.value.map(({ badge_id: id, earned_at: earnedAt, ...badge }) => ({ ...badge, id, earnedAt }))
  return { badges, failed: false }
}
