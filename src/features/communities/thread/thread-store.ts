import { type Answer, ask, mapAnswer } from '@/core/data/answer'
import { backend } from '@/core/data/backend'
import type { Person } from '@/core/data/people'

/** A reaction of one's own, or one that somebody sent to what one wrote: the server tells no others. */
export type Care = { target_id: string; user_id: string; kind: string; created_at: string }

/** As many ids as an address has room for. */
const MOST_IDS = 120

/** The reactions to a post and its replies that the person may know of. */
export async function loadCare(ids: readonly string[]): Promise<Answer<Care[]>> {
  const parts = Array.from({ length: Math.ceil(ids.length / MOST_IDS) }, (_, at) =>
    ids.slice(at * MOST_IDS, (at + 1) * MOST_IDS),
  )
  const answers = await Promise.all(
    parts.map((part) =>
      ask(
        backend
          .from('community_reactions')
          .select('target_id, user_id, kind, created_at')
          .in('target_id', part)
          .order('created_at', { ascending: false }),
      ),
    ),
  )
  const all: Care[] = []
  for (const answer of answers) {
    if (answer.state !== 'ready') return answer
    all.push(...answer.value)
  }
  return { state: 'ready', value: all }
}

/** Those who sent care, by their ids. Who has left isn't among them. */
export async function loadSenders(ids: readonly string[]): Promise<Answer<Map<string, Person>>> {
  const rows = await ask(backend.rpc('community_people', { _ids: [...new Set(ids)] }))
  return mapAnswer(rows, (people) => new Map(people.map((person) => [person.id, person as Person])))
}

export async function isFollowing(uid: string, post: string): Promise<Answer<boolean>> {
  const row = backend.from('community_follows').select('post_id').eq('user_id', uid).eq('post_id', post).maybeSingle()
  return mapAnswer(await ask(row), (found) => found !== null)
}
