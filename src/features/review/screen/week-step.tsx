import { useLoad } from '@/core/data/use-load'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { wasHeavy, weekSentence } from '@/features/week-steps/week-stats'
import { Card, SkeletonCard } from '@/ui/notebook-kit'
import { go, LinkText, Soft } from '@/ui/screen-kit'
import { WeekNumbersLines } from '../numbers/week-numbers-lines'
import { weekLabel } from '../review-weeks'
import { begunBefore, type Review } from './use-review'

/** What the week held, and the way back to an earlier one that waits to be saved. */
export function WeekStep({ review }: { review: Review }) {
  const { uid, week } = review
  const { data: begun } = useLoad(uid && `review-begun:${uid}:${week}`, () => begunBefore(uid, week))
  return (
    <>
      <Figures review={review} />
      {begun && (
        <Card style={{ gap: 10 }}>
          <Soft text={`You began to look back on ${weekLabel(begun)}. It isn't saved yet.`} />
          <LinkText label="Go on with it" onPress={() => go(`/review?week=${begun}`)} />
        </Card>
      )}
    </>
  )
}

function Figures({ review: { uid, week, stats } }: { review: Review }) {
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
