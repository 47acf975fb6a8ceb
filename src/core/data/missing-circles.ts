import { missingTest } from './missing'

/** For circles, chat, communities, staff tools and notifications. */
export const isMissingSchema = missingTest(
  ['42P01', '42703', '42883', 'PGRST202', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache', 'could not find the function'],
)

const noted = new Set<string>()

/** Logs once a run that a feature hides itself. */
export function noteMissing(name: string) {
  if (noted.has(name)) return
  noted.add(name)
  console.info(`[circles] ${name} not available on this database yet, hiding it`)
}
