/** Whether a text can be a row's id. A link may hold anything, and the server refuses to look for what is none. */
export const isId = (text: string): boolean => /^[\da-f]{8}(-[\da-f]{4}){3}-[\da-f]{12}$/i.test(text)
