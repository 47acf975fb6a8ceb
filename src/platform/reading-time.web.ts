/** A browser doesn't tell either of them. */
export const readingTime = async (ms: number) => ms
export const isReadAloud = async () => false
