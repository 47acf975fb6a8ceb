/** The header by which a request says who makes it. */
export const named = (name: string): Record<string, string> => ({ 'User-Agent': name })
