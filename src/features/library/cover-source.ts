import { IDENTITY } from '@/core/data/outside'
import { settings } from '@/core/settings'

const ENCYCLOPEDIA = /^https?:\/\/([\w-]+\.)*wiki[mp]edia\.org\//i

/** Where an address of a catalogue is reached in this build: there, or at the place that answers for all of them. */
export const reached = (url: string): string =>
  settings.cataloguesUrl ? url.replace(/^https:\/\//, `${settings.cataloguesUrl.replace(/\/$/, '')}/`) : url

/** Where a cover is loaded from. The encyclopedia wants to know who asks for its pictures. */
export function coverSource(url: string): { uri: string; headers?: Record<string, string> } {
  const uri = reached(url)
  // A browser gives its own name. With headers, even none, it would fetch each picture by script.
  const isNamed = ENCYCLOPEDIA.test(url) && Object.keys(IDENTITY).length > 0
  return isNamed ? { uri, headers: IDENTITY } : { uri }
}
