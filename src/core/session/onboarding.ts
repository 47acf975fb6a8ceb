/** The five steps that greet a new person, instead of the earlier single screen. */
export const ONBOARDING_V2 = process.env.EXPO_PUBLIC_ONBOARDING_V2 !== '0'

/** Accounts made before this instant are never sent to them. */
export const ONBOARDING_V2_SINCE = process.env.EXPO_PUBLIC_ONBOARDING_V2_SINCE || '2026-11-09T00:00:00Z'
