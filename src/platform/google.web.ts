import type { GoogleAnswer } from './google'

export type { GoogleAnswer } from './google'

/** A browser has no account sheet: the sign-in page serves. */
export const askGoogle = async (_webClientId: string): Promise<GoogleAnswer> => ({ kind: 'unavailable' })
