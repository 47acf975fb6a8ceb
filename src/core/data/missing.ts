/** What the backend's client says of a request that failed. */
export type Failure = { code?: string | null; message?: string | null } | null | undefined

/** A server that is starting anew doesn't know its tables yet. That tells nothing of what it has. */
const STARTING = 'PGRST002'

/**
 * The server's schema may lag behind the app. Makes a test that tells a table, column or procedure that isn't there yet
 * from a real failure.
 */
export function missingTest(codes: string[], words: string[]): (error: Failure) => boolean {
  return (error) => {
    if (!error || error.code === STARTING) return false
    if (error.code && codes.includes(error.code)) return true
    const message = (error.message ?? '').toLowerCase()
    return words.some((word) => message.includes(word))
  }
}

/** What `ask` goes by, unless it is told otherwise. */
export const isMissing = missingTest(
  ['42P01', '42703', '42883', 'PGRST200', 'PGRST202', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache', 'could not find the'],
)

/** A table that isn't there at all, where asking for fewer columns is no help. */
export const isMissingTable = missingTest(['42P01', 'PGRST205'], ['could not find the table'])

const noted = new Set<string>()

/** Logs a line once a run, however often its feature loads. */
export function noteOnce(key: string, message: string) {
  if (noted.has(key)) return
  noted.add(key)
  console.info(message)
}

/** Logs once a run that a feature of circles, chat or communities hides itself. */
export const noteMissing = (name: string) =>
  noteOnce(name, `[circles] ${name} not available on this database yet, hiding it`)
