import { missingTest } from './missing'

/** For habits, plans, team goals, missions, challenges and pacts. A missing procedure is a real failure here. */
export const isMissingSchema = missingTest(
  ['42P01', '42703', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache'],
)
