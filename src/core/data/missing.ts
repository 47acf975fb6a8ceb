/** What the backend's client says of a request that failed. */
export type Failure = { code?: string | null; message?: string | null } | null | undefined

/**
 * The server's schema may lag behind the app. Makes a test that tells a table, column or procedure that isn't there yet
 * from a real failure. Each family of features has its own set, which its screens rely on.
 */
export function missingTest(codes: string[], words: string[]): (error: Failure) => boolean {
  return (error) => {
    if (!error) return false
    if (error.code && codes.includes(error.code)) return true
    const message = (error.message ?? '').toLowerCase()
    return words.some((word) => message.includes(word))
  }
}

/** A table that isn't there at all, where asking for fewer columns is no help. */
export const isMissingTable = missingTest(['42P01', 'PGRST205'], ['could not find the table'])
