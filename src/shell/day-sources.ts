import type { DaySource } from '@/core/day/day-source'

const files = require.context<DaySource>('../features', true, /\/day-source\.ts$/)

/** All in one file of their own, which comes when a day is first asked for. */
export const daySources = files
  .keys()
  .map((key) => files(key).default)
  .filter(({ isOff }) => !isOff)
