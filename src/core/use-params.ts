// biome-ignore lint/style/noRestrictedImports: here its lists end
import { useLocalSearchParams } from 'expo-router'

type Params = { [name: string]: string | undefined }

/** What the path tells its screen. Of a parameter that a link names twice, the first counts. */
export function useParams<Named extends Params = Params>(): Named {
  const named = Object.entries(useLocalSearchParams()).map(([name, value]) => [
    name,
    Array.isArray(value) ? value[0] : value,
  ])
  return Object.fromEntries(named)
}
