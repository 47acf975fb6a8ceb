import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { keepsWhole, loadMyChallenges, withBoards } from '../challenge-store'
import { ChallengeList } from './challenge-list'
import { useLatest } from './use-latest'

/** All challenges of a person, below their plans. */
export function PlansChallenges({ uid }: { uid: string }) {
  const today = useToday()
  const load = useLoad(
    `my-challenges:${uid}:${today}`,
    () => withBoards(loadMyChallenges(uid, today), ({ id }) => id, today),
    ['challenges', 'challenge_members', 'challenge_logs'],
    { name: 'my-challenges', keeps: keepsWhole },
  )
  const data = useLatest(load.data)
  if (data?.state === 'missing' || (!data && !load.failed)) return null
  const { rows, boards, incomplete } = data?.value ?? { rows: [], boards: {}, incomplete: false }
  return (
    <ChallengeList
      challenges={rows}
      boards={boards}
      today={today}
      failed={(load.failed && !load.savedAt) || incomplete}
      onRetry={load.reload}
      nothing="7, 14 or 30 days, alone or with one of your circles. One bar to fill together, and nobody loses."
    />
  )
}
