import { forgetCopiesBut } from '@/core/data/copies'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { grouped } from '@/core/grouped'
import { progressByPlan } from '@/features/plan-rows/progress-rules'
import { useGrowth } from '@/features/plan-rows/use-growth'
import { loadMyGoals, loadOpenGoals } from '../list-store'
import { lineOf } from './goal-line'

/** A person's team goals, those that run first, and those that they could join, each with what its card says. */
export function useTeamGoals(uid: string) {
  const today = useToday()
  const { data, ...load } = useLoad(
    uid && `team-goals:${uid}`,
    async () => {
      const [mine, discover] = await Promise.all([loadMyGoals(uid), loadOpenGoals()])
      if (mine.state !== 'ready') return mine
      const ids = mine.value.map(({ id }) => id)
      void forgetCopiesBut(uid, 'team', ids)
      if (discover.state !== 'ready') return discover
      return { state: 'ready' as const, value: { mine: mine.value, discover: discover.value } }
    },
    ['team_visions', 'team_members', 'team_tasks'],
    'team-goals',
  )
  const growth = useGrowth(uid).data
  const plans = growth?.plansLoaded && growth.habitsLoaded ? growth.plans : []
  const progress = progressByPlan(plans, growth?.habits ?? [], today)
  const aimed = grouped(
    plans.map(({ id, visionId, outcome }) => ({ visionId, outcome, pct: progress.get(id)?.pct ?? null })),
    ({ visionId }) => visionId,
  )
  const found = data?.state === 'ready' ? data.value : { mine: [], discover: [] }
  return {
    load: { ...load, data },
    mine: [...found.mine]
      .sort((a, b) => Number(!!a.completedAt) - Number(!!b.completedAt))
      .map((goal) => lineOf(goal, aimed.get(goal.id))),
    discover: found.discover.map((goal) => lineOf(goal, aimed.get(goal.id))),
  }
}
