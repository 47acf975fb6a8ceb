// The server's words for what staff deal with, as they read them.

import { htmlToText } from '@/core/day/diary-text'

export const TARGET_WORDS: Record<string, string> = {
  entry: 'Published entry',
  comment: 'Comment',
  thought: 'Thought',
  thought_comment: 'Reply to a thought',
  user: 'Account',
  circle_message: 'Circle message',
  message: 'Direct message',
  circle: 'Circle',
  community: 'Community',
  community_post: 'Community post',
  community_reply: 'Community reply',
  restriction: 'Restriction',
  concern: 'Safety concern',
  walkie_note: 'Walkie note',
  dm_walkie_note: 'Walkie note',
  letter: 'Letter',
  board_item: 'Board item',
  poll: 'Poll',
  team_comment: 'Team goal comment',
  team_note: 'Team goal note',
}

export const REASON_WORDS: Record<string, string> = {
  child_safety: 'A child may be at risk',
  harassment: 'Harassment',
  sexual: 'Sexual content',
  spam: 'Spam',
  self_harm: 'Self harm risk',
  other: 'Something else',
  appeal: 'Appeal',
  crisis: 'Crisis words',
  harm_detail: 'Method detail',
  keyword: 'Held words',
  first_post: 'First post',
  held: 'Held',
}

/** A word that this app doesn't know yet stands for itself. */
export const wordOf = (words: Record<string, string>, key: string): string =>
  (Object.hasOwn(words, key) && words[key]) || key

/** What somebody wrote. Only a page is stored with tags: in all else, what looks like one was written and is read by others. */
export const textOf = (type: string, stored: string | null): string =>
  type === 'entry' ? htmlToText(stored) : (stored ?? '')

/** What is said instead of any answer that has no words of its own. */
export const NOT_DONE = 'That did not go through. Nothing changed. Try again.'

/** The same where no answer came: it may have been carried out. */
export const UNSURE = 'No answer came, so it may have gone through or not. Try again: it only counts once.'

/** Whose turn it is where somebody may not decide, by the server's words. */
export const LEFT_TO: Record<string, string> = {
  admins: 'An admin decides this.',
  owners: 'An owner decides this.',
  'another owner': 'Another owner decides this.',
  'somebody else': 'This was your own decision. Somebody else answers it.',
  nobody: 'Only another owner can decide this, and there is none yet.',
}

/** By the words with which the server refuses staff. */
export const STAFF_REFUSALS = {
  'staff:mfa_required': 'Turn on two-step sign in first, then sign in with your code.',
  'staff:session_ended': 'This needs a fresh sign in. Sign out, sign back in with your code, and try again.',
  'staff:not_allowed': "Your role can't do this.",
  '42501': "Your role can't do this.",
  'reason required': 'Add a short reason. The person will see it.',
  'appeal:own': 'This was your own decision. Somebody else answers it.',
  'staff:child_case':
    'A child safety case about this person is open, and they must not hear of it. Go on in Child safety, on the first page.',
  'staff:preserved':
    'This was preserved for the tipline. First note its report number in Child safety, on the first page.',
  'this kind stays': "This kind can't be taken down from here.",
}
