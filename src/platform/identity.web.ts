/** A browser gives its own name, and would first ask the service whether another is welcome. */
export const named = (_name: string): Record<string, string> => ({})
