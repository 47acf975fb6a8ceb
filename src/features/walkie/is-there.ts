/** An older server may know no walkie notes: then nothing offers them. It is told by whoever first asks the server. */
export const isThere = { walkie: true }
