import { StyleSheet, View } from 'react-native'
import { type Answer, mapAnswer } from '@/core/data/answer'
import { readDraft } from '@/core/data/drafts'
import { useLoad } from '@/core/data/use-load'
import { useNow, useToday } from '@/core/day/use-today'
import { shiftDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { Card, CardHead } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { go, LinkText, Soft } from '@/ui/screen-kit'
import { leaveOut, loadReviewPhone, putOffToTomorrow, reviewDraftKey, reviewDue } from './review-due'
import { loadReview } from './review-store'

const open = () => go('/review')

/** Invites to the weekly review from its hour on. On most days the phone alone knows that there is none. */
export function ReviewCard({ uid }: { uid: string }) {
  const today = useToday()
  const hour = new Date(useNow()).getHours()
  const { data: phone, change } = useLoad(`review-phone:${uid}`, loadReviewPhone, ['weekly_reviews'])
  const due = phone && reviewDue(today, hour, phone)
  if (!due) return null
  const { week, wasPutOff } = due
  const putOff = () => {
    change((now) => ({ ...now, putOff: { to: shiftDay(today, 1), week } }))
    void putOffToTomorrow(today, week)
  }
  const dismiss = () => {
    change((now) => ({ ...now, leftOut: week }))
    void leaveOut(week)
  }
  return <DueCard uid={uid} week={week} onTomorrow={wasPutOff ? null : putOff} onLeaveOut={dismiss} />
}

/** What failed once the review itself was stored, such as its note to a team goal, still waits in its form. */
async function loadDone(uid: string, week: string): Promise<Answer<boolean>> {
  const review = await loadReview(uid, week)
  const isBegun = (await readDraft(reviewDraftKey(uid, week))) !== null
  return mapAnswer(review, (stored) => stored !== null && !isBegun)
}

type Props = { uid: string; week: string; onTomorrow: (() => void) | null; onLeaveOut: () => void }

function DueCard({ uid, week, onTomorrow, onLeaveOut }: Props) {
  const look = useNotebook()
  const { data } = useLoad(uid && `reviewed:${uid}:${week}`, () => loadDone(uid, week), ['weekly_reviews'])
  if (data?.state !== 'ready' || data.value) return null
  return (
    <Card style={styles.card}>
      <CardHead title="Weekly review" />
      <Pressable role="button" onPress={open} style={({ pressed }) => [styles.words, pressed && { opacity: 0.7 }]}>
        <Text style={face(look, 'bold', 17, { lineHeight: 23 })}>Your week in three questions</Text>
        <Soft text="What moved, what to keep, what can rest. A few minutes." />
      </Pressable>
      <View style={styles.ways}>
        <LinkText label="Start" spoken="Start the weekly review" onPress={open} />
        {onTomorrow && <LinkText tone="quiet" label="Tomorrow" onPress={onTomorrow} />}
        <LinkText tone="quiet" label="Not this week" onPress={onLeaveOut} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  words: { gap: 4 },
  ways: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 22, rowGap: 12 },
})
