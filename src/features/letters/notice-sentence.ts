import type { Notice } from '@/core/notices'
import { arrivalLabel } from './arrival-label'

/** What a notice about a letter says: that it is on its way, and for how long, or that it has arrived. */
export function letterSentence({ actorName, summary, metadata }: Notice, said: string, now: Date): string {
  if (metadata.kind === 'letter_arrived') {
    return actorName ? 'wrote to you, and the letter has arrived.' : summary?.trim() || 'A letter has arrived.'
  }
  if (typeof metadata.deliver_at !== 'string' || metadata.deliver_at === '') return said
  const label = arrivalLabel(metadata.deliver_at, now)
  return `${said.replace(/\.$/, '')}. ${label === 'delivered' ? 'It has arrived' : `It arrives ${label}`}.`
}
