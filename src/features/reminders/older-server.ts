/** Whether the server keeps nothing for later yet. The app learns it when it first asks for what waits. */
export const olderServer = { isKnown: false }
