import type { DaySource } from '@/core/day/day-source'
import { english } from './mission-rules'
import { monthlyMissionsOn } from './themes-store'

type Done = {
  mission_id: string
  done_on: string
  updated_at: string
  mission_defs: { title: unknown; monthly_themes: { title: unknown } }
}

/** The missions that were done on a day. */
export default {
  key: 'missions',
  kind: 'plan',
  page: '/missions',
  rows: {
    mission_progress: {
      columns: 'mission_id, done_on, updated_at, mission_defs!inner(title, monthly_themes!inner(title))',
      where: (day) => [
        ['state', 'eq', 'done'],
        ['done_on', 'eq', day],
      ],
      order: 'updated_at',
    },
  },
  lines: async ({ mission_progress = [] }: { mission_progress?: Done[] }) => {
    if (mission_progress.length === 0 || !(await monthlyMissionsOn())) return []
    return mission_progress.map(({ mission_id, done_on, updated_at, mission_defs: { title, monthly_themes } }) => {
      const theme = english(monthly_themes.title).trim()
      const did = `Did ${english(title).trim() || 'a mission'}`
      return {
        id: `mission:${mission_id}:${done_on}`,
        kind: 'plan' as const,
        at: updated_at,
        emoji: '🎯',
        text: theme ? `${did}, for the ${theme} mission` : did,
        href: '/missions',
        uncounted: true as const,
      }
    })
  },
} satisfies DaySource
