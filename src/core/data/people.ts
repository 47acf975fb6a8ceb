import { backend } from './backend'
import { type Failure, isMissing } from './missing'

/** Somebody's name and picture, as lists show them. */
export type Person = {
  id: string
  username: string
  display_name: string
  avatar_url: string | null
  /** Missing where the server knows of no drawn marks yet. */
  avatar_mark?: string | null
}

// biome-ignore lint/suspicious/noExplicitAny: the columns are named at run time
type Answer = { data: any; error: Failure; status: number }

/**
 * Any query that names people: it is given the column of their drawn marks to add to its own, and asked again without it
 * where the server has none. `marks` tells which.
 */
export async function withMarks(ask: (mark: ', avatar_mark' | '') => PromiseLike<Answer>) {
  const newest = await ask(', avatar_mark')
  const marks = !isMissing(newest.error)
  return { ...(marks ? newest : await ask('')), marks }
}

/** These columns of the person's own row, and their drawn mark. */
export const readOwnRow = (uid: string, columns: string) =>
  withMarks((mark) => backend.from('users').select(`${columns}${mark}`).eq('id', uid).maybeSingle())

/** As many ids as an address has room for. */
const MOST_IDS = 120

/** People by their ids; who can't be seen is missing. Null when they can't be read. */
export async function loadPeople(ids: readonly string[]): Promise<Map<string, Person> | null> {
  const wanted = [...new Set(ids)]
  const parts = Array.from({ length: Math.ceil(wanted.length / MOST_IDS) }, (_, at) =>
    wanted.slice(at * MOST_IDS, (at + 1) * MOST_IDS),
  )
  const answers = await Promise.all(
    parts.map((part) =>
      withMarks((mark) => backend.from('users').select(`id, username, display_name, avatar_url${mark}`).in('id', part)),
    ),
  )
  if (answers.some(({ error }) => error)) return null
  return new Map(answers.flatMap(({ data }) => data.map((person: Person) => [person.id, person] as const)))
}
