/** Outside services that this machine's backend stands in for: the setting that names each, and its path there. */
const STAND_INS = {
  exercisesUrl: ['EXPO_PUBLIC_EXERCISES_URL', '/exercise-data/'],
  foodSearchUrl: ['EXPO_PUBLIC_FOOD_SEARCH_URL', '/functions/v1/food-search'],
  cataloguesUrl: ['EXPO_PUBLIC_CATALOGUES_URL', '/catalogues'],
  tilesUrl: ['EXPO_PUBLIC_TILES_URL', '/tiles'],
} as const

/** The settings of a build may name a hosted backend's key. The one here takes its own. */
const KEY = 'local-publishable-key'

/** What the built browser app is told in its page. */
export const addressesAt = (backendUrl: string) => ({
  backendUrl,
  backendKey: KEY,
  ...Object.fromEntries(Object.entries(STAND_INS).map(([setting, [, path]]) => [setting, backendUrl + path])),
})

/** The same for an app that is bundled here. */
export const environmentAt = (backendUrl: string) => ({
  EXPO_PUBLIC_BACKEND_URL: backendUrl,
  EXPO_PUBLIC_BACKEND_KEY: KEY,
  ...Object.fromEntries(Object.values(STAND_INS).map(([name, path]) => [name, backendUrl + path])),
})
