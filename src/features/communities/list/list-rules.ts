import { plainCode } from '@/core/numbers'
import type { CommunityList } from '../community-store'
import type { Community } from '../types'

export type Kind = 'all' | Community['kind']

type Known = {
  list: CommunityList
  /** The shelves of the person's own library. */
  niches: ReadonlySet<string>
  supportOk: boolean
  isUnder16: boolean
  kind: Kind
}

const MOST_SUGGESTED = 4

/** The three groups of the list, each in the order of names. */
export function groupsOf({ list, niches, supportOk, isUnder16, kind }: Known) {
  const hidesSupport = isUnder16 && !supportOk
  const shown = list.all.filter((community) => !hidesSupport || community.kind !== 'support')
  const isOfShelf = ({ niche }: Community) => niches.has(niche?.toLowerCase() ?? '')
  const isSuggested = (community: Community) =>
    !list.mine.has(community.id) && (isOfShelf(community) || (community.kind === 'support' && supportOk))
  const suggested = shown.filter(isSuggested).slice(0, MOST_SUGGESTED)
  return {
    hidesSupport,
    yours: shown.filter(({ id }) => list.mine.get(id)?.banned_at === null),
    suggested,
    /** The person's own library suggests all of them, and not that they read the note of peer support. */
    isFromLibrary: suggested.every(isOfShelf),
    all: shown.filter((community) => kind === 'all' || community.kind === kind),
  }
}

const RESERVED = ['post', 'new', 'manage', 'settings']

/** What a short name may hold, while it is typed. */
export const typedSlug = (text: string): string =>
  plainCode(text)
    .toLowerCase()
    .replace(/[^a-z0-9_]/g, '')

/** The short name that a name suggests: "Night Owls!" gives "night_owls". */
export const slugOf = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '_')
    .replace(/^_+|_+$/g, '')
    .slice(0, 32)

export const isNamed = (name: string, slug: string): boolean =>
  name.trim().length >= 3 && /^[a-z0-9_]{3,32}$/.test(slug) && !RESERVED.includes(slug)
