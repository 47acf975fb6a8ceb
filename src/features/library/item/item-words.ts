import { daysBetween } from '@/core/days'
import { eventSentence, type LibraryEvent, type LibraryItem, type LibraryStatus } from '../item-rules'
import type { LibraryNote } from '../lines/notes-store'

type Dates = Pick<LibraryItem, 'status' | 'started_on' | 'finished_on'>

/** How long a thing took, or has been going on. */
export function spanLine({ status, started_on, finished_on }: Dates, today: string): string | null {
  if (started_on && finished_on) {
    const days = daysBetween(started_on, finished_on)
    return days === 0 ? 'Started and finished the same day.' : `Took ${days + 1} days.`
  }
  return status === 'doing' && started_on ? `Day ${daysBetween(started_on, today) + 1}.` : null
}

export type StoryStep = {
  key: string
  to: LibraryStatus
  sentence: string
  day: string
  /** What can be taken out of the story. */
  event: LibraryEvent | null
}

/** A thing's story from its beginning. One without moves was added, at least. */
export function storySteps(
  item: Pick<LibraryItem, 'niche' | 'status'>,
  events: readonly LibraryEvent[],
  addedOn: string,
): StoryStep[] {
  if (events.length === 0) {
    return [{ key: 'added', to: item.status, sentence: 'Added to your shelf', day: addedOn, event: null }]
  }
  return events.map((event) => ({
    key: event.id,
    to: event.to_status,
    sentence: eventSentence(item.niche, event.from_status, event.to_status),
    day: event.local_date,
    event,
  }))
}

/** What most thoughts on a thing felt like, where there are enough to say it. */
export function notesMoodHint(notes: readonly Pick<LibraryNote, 'mood'>[], labels: Record<string, string>) {
  const moods = notes.flatMap(({ mood }) => (mood && labels[mood]) || [])
  const most = moods.length < 3 ? undefined : moods.find((one) => count(moods, one) * 2 > moods.length)
  return most ? `Your notes on this were mostly on ${most.toLowerCase()} days.` : null
}

const count = (moods: string[], one: string) => moods.filter((mood) => mood === one).length
