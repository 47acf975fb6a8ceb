import { pauseWords, shortMoment } from '@/core/data/pause-words'
import { isoDay } from '@/core/days'

const SENTENCES: Record<string, string> = {
  banned: "You can't join this community.",
  archived: 'This community is resting. You can read, but not post.',
  rules: 'Join the community first. It takes one tap after reading the rules.',
  not_member: 'Join the community first. It takes one tap after reading the rules.',
  too_new: 'Your account is a little too new for this community. Try again in a few days.',
  support_opt_in: 'Peer support spaces open after a short note about what they are.',
  feeling_required: 'Pick how you feel. It helps people know how to answer.',
  flair_required: 'Pick a tag for your post.',
  locked: 'Replies are closed on this post.',
  post_gone: 'This post is no longer here.',
  owner_must_hand_over: 'Make someone else an owner before you leave.',
  pin_limit: 'Three posts are pinned already. Unpin one first.',
  reason_required: 'Add a short reason. The person will see it.',
  not_allowed: 'Only moderators can do that.',
  higher_role: 'Only somebody with a higher role here can do that.',
  by_staff: "Wendlow's staff took this down. Only they can put it back.",
}

/** What the server's refusal of a write in a community means; `otherwise` where it gave no word for it. */
export function communityProblem(error: { message?: string | null } | null | undefined, otherwise: string): string {
  const message = error?.message ?? ''
  const paused = pauseWords({ message })
  if (paused) return paused
  if (message.includes('media_not_yours')) return "That file can't be sent from here."
  const [, code = '', argument = ''] = /community:([a-z_]+)(?::(\S+))?/i.exec(message) ?? []
  if (code === 'slow_mode') return `You can post again in ${waitWords(Number(argument) || 60)}.`
  if (code === 'timeout') {
    const until = new Date(argument)
    if (Number.isNaN(until.getTime())) return 'Posting here is paused for now.'
    return `You can post here again ${isoDay(until) === isoDay(new Date()) ? 'at' : 'on'} ${shortMoment(until)}.`
  }
  return (Object.hasOwn(SENTENCES, code) && SENTENCES[code]) || otherwise
}

function waitWords(seconds: number): string {
  const wait = Math.max(1, seconds)
  return wait < 60 ? `${wait} ${wait === 1 ? 'second' : 'seconds'}` : `${Math.ceil(wait / 60)} min`
}
