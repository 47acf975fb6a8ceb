import { missingTest } from './missing'

/** For habits, to-dos, routines, plans, money, the weekly review and badges. A missing procedure is a real failure here. */
export const isMissingSchema = missingTest(
  ['42P01', '42703', 'PGRST204', 'PGRST205'],
  ['does not exist', 'schema cache'],
)
