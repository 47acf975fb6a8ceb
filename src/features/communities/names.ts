import type { CommunityPost, CommunityReply } from './types'

export const MEMBER_NAME = 'A member'
export const MEMBER_NAME_MINE = 'You, as a member'
/** In the place of what somebody wrote who has left since. */
export const GONE_WORDS = 'These words left with whoever wrote them.'
export const MEMBER_HINT_THOUGHT =
  'Others see “A member”, not your name or photo. You can still delete it. The Wendlow team can still see it is you.'
export const MEMBER_HINT_COMMUNITY =
  "Others see “A member”, not your name or photo. You can still delete it. This community's moderators and the Wendlow team can still see it is you."

type Named = Pick<CommunityPost | CommunityReply, 'author' | 'mine' | 'is_anonymous'>

/** Who wrote a post or reply, as readers see it: moderators too read "A member" there. */
export function authorName({ author, mine, is_anonymous }: Named): string {
  if (is_anonymous) return mine ? MEMBER_NAME_MINE : MEMBER_NAME
  return mine ? 'You' : personName(author)
}

export function personName(person: Named['author']): string {
  return person ? person.display_name || person.username || 'Someone' : 'Former member'
}

/** Tells a writer why others don't see it yet. */
export function holdSentence(reason: string | null): string {
  if (reason === 'first_post') {
    return 'Waiting for a quick check before others can see it. First posts in a community are read by a moderator.'
  }
  if (reason === 'harm_detail') {
    return 'Waiting for a check before others can see it. Posts with details about ways of self harm are read by a person first, to keep everyone safe.'
  }
  return 'Waiting for a quick check before others can see it.'
}
