/*
 * Turns a page's sharing state into the title and line of its privacy card. The first check that
 * fits returns, so their order matters: unknown sharing comes first, then the shared cases, then a
 * page that is public only as last saved, and a private one last. That last case alone uses
 * `readers`, through `privateWords`, and adds the hint on how to share.
 */
import { joinedList } from '@/core/joined-list'
import type { PageState } from './page-state'

type Words = [title: string, line: string]

const HOW = 'Tap to share it, one page at a time, on purpose.'
const MOST_NAMES = 3

const FRIENDS = 'Shared with your pen friends'
const CLOSED =
  'Your account is private, so strangers never see this. Circles that you opened your diary to can read it too. You can flip it back anytime.'

/**
 * What the card says of who can read the page. `readers` are the circles that read private ones; null while unknown. What a
 * closed account shares reaches no strangers: everybody's is one until they open it.
 */
export function sharingWords(
  {
    shared,
    isPublic,
    sharing,
    entryId,
    source,
  }: Pick<PageState, 'shared' | 'isPublic' | 'sharing' | 'entryId' | 'source'>,
  readers: string[] | null,
  isClosed = false,
): Words {
  // Has to come before the plain `unknown` check, which would say of a page without an entry that
  // it may be shared.
  if (sharing === 'unknown' && !entryId) {
    const line = source === 'none' ? "You're offline. Tap to look again." : 'It shows here once the page has loaded.'
    return ["We can't tell yet who can read this page", line]
  }
  if (sharing === 'unknown') {
    return ['This page may be shared', "Your connection was lost, so we can't tell. Tap to look again."]
  }
  // Goes ahead of the other shared cases, whose lines speak of others and strangers reading the
  // page.
  if (shared && isClosed) return [isPublic ? FRIENDS : `${FRIENDS} once you save it`, CLOSED]
  if (shared && !isPublic) {
    return ['Shared once you save it', 'Others can read it from then on. You can flip it back anytime.']
  }
  if (shared) {
    const line = 'Strangers writing about similar things may see this. You can flip it back anytime.'
    return ['Shared to the feed', line]
  }
  if (isPublic) {
    const line = 'The page as you last saved it is still shared. Saving this one makes it private.'
    return ['Private once you save it', line]
  }
  const [title, who] = privateWords(readers)
  return [title, [who, HOW].filter(Boolean).join(' ')]
}

function privateWords(readers: string[] | null): [title: string, who: string] {
  // Null isn't an empty list: while the readers are unknown, the card can't promise that nobody
  // else reads the page.
  if (!readers) return ['Private', 'Only circles that you opened your diary to can read this.']
  if (readers.length === 0) return ['Private, just for you', 'Nobody else can read this.']
  const more = readers.length - MOST_NAMES
  // A single circle too many is named as well: 4 readers give `more` = 1 and all four names, 5
  // give 2 and "A, B, C and 2 more circles".
  const names = more > 1 ? [...readers.slice(0, MOST_NAMES), `${more} more circles`] : readers
  return ['Private, for you and your circles', `${joinedList(names)} can read this.`]
}
