import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { wasHeavy, weekSentence } from '@/features/growth/week-stats'
import { Card, SkeletonCard } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'
import { WeekNumbersLines } from '../numbers/week-numbers-lines'
import type { Review } from './use-review'

/** What the week held. */
export function WeekStep({ review: { uid, week, stats } }: { review: Review }) {
  const look = useNotebook()
  if (stats.loading) return <SkeletonCard height={110} />
  if (!stats.data) {
    return (
      <Card>
        <Soft text="Couldn't count this week just now. You can still go on." />
      </Card>
    )
  }
  return (
    <Card style={{ gap: 12 }}>
      <Text style={face(look, 'semibold', 17, { lineHeight: 25 })}>{weekSentence(stats.data)}</Text>
      {wasHeavy(stats.data) ? (
        <Soft text="That was a heavy week. Being here counts." />
      ) : (
        <WeekNumbersLines uid={uid} week={week} />
      )}
    </Card>
  )
}
