/**
 * The settings of a build. They come from the environment when the app is bundled (README, "Settings"); none of them is
 * a secret, because every phone holds them.
 */
/** The built browser app is served by a machine that picks its ports at start, and tells them in the page. */
const served = (globalThis as { WENDLOW?: Record<string, string | undefined> }).WENDLOW

export const settings = {
  backendUrl: served?.backendUrl || process.env.EXPO_PUBLIC_BACKEND_URL || 'http://127.0.0.1:54321',
  backendKey: served?.backendKey || process.env.EXPO_PUBLIC_BACKEND_KEY || 'local-publishable-key',
  webUrl: process.env.EXPO_PUBLIC_WEB_URL || 'https://wendlow.example',
  /** Where the public exercise data lies, at one commit of it: pictures and steps then never change under the app. */
  exercisesUrl:
    served?.exercisesUrl ||
    process.env.EXPO_PUBLIC_EXERCISES_URL ||
    'https://cdn.jsdelivr.net/gh/yuhonas/free-exercise-db@177d8d5499d42bee540ba762041d0ebe7f427626/',
  /** The search of the public food catalogue. */
  foodSearchUrl:
    served?.foodSearchUrl || process.env.EXPO_PUBLIC_FOOD_SEARCH_URL || 'https://world.openfoodfacts.org/cgi/search.pl',
  /** Pictures of the map, under zoom, column and row. */
  tilesUrl: served?.tilesUrl || process.env.EXPO_PUBLIC_TILES_URL || 'https://tile.openstreetmap.org',
  /** A place that answers for all catalogues of the library, each under the name of its host; empty where they are public. */
  cataloguesUrl: served?.cataloguesUrl || process.env.EXPO_PUBLIC_CATALOGUES_URL || '',
  pushProjectId: process.env.EXPO_PUBLIC_PUSH_PROJECT_ID || '',
  googleWebClientId: process.env.EXPO_PUBLIC_GOOGLE_WEB_CLIENT_ID || '',
  botApiUrl: process.env.EXPO_PUBLIC_BOT_API_URL || '',
  messengerBot: process.env.EXPO_PUBLIC_MESSENGER_BOT || '',
  /** Where staff report what endangers a child. */
  tiplineUrl: process.env.EXPO_PUBLIC_TIPLINE_URL || 'https://report.cybertip.org',
  /** Whether the build shows what belongs to faith. */
  faith: (served?.faith ?? process.env.EXPO_PUBLIC_FAITH) === '1',
  offlineWrites: process.env.EXPO_PUBLIC_OFFLINE_WRITES === '1',
}
