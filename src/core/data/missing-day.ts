import { missingTest } from './missing'

/** For the day page's sources and what stands beside them. */
export const isMissing = missingTest(
  ['42P01', '42703', '42883', 'PGRST200', 'PGRST202', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache', 'could not find the'],
)
