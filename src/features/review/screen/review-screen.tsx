import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import Animated from 'react-native-reanimated'
import { readDraft } from '@/core/data/drafts'
import { useLoad } from '@/core/data/use-load'
import { useOpenedDay } from '@/core/day/use-opened-day'
import { mondayOf, parseDay } from '@/core/days'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { useParams } from '@/core/use-params'
import { useStepBack } from '@/core/use-step-back'
import { useFontScale } from '@/platform/text-size'
import { endTaps } from '@/ui/double-taps'
import { ButtonRow } from '@/ui/foot'
import { stepBack, stepIn } from '@/ui/motion-kit'
import { PageHeader, PrintedButton, QuietButton, SkeletonCard } from '@/ui/notebook-kit'
import { Page, PageBody } from '@/ui/page'
import { goBack, Soft } from '@/ui/screen-kit'
import { EmptyState } from '@/ui/states'
import { loadWeekOn, reviewDraftKey } from '../review-due'
import { weekLabel } from '../review-weeks'
import { NextStep } from './next-step'
import { PlansStep } from './plans-step'
import { useReview } from './use-review'
import { WeekStep } from './week-step'

const leave = () => goBack('/')

/** Looks back on a week in three steps: on the one that a link names, or the day's. */
export default function ReviewScreen() {
  const uid = useUserId()
  const { week: named } = useParams<{ week?: string }>()
  const asked = named && parseDay(named) === mondayOf(named) ? named : null
  const weekOn = async (on: string) => asked ?? loadWeekOn(on)
  // Whoever began on a Thursday evening ends that week's review, also when they come back to it the next morning.
  const day = useOpenedDay(async (begun) => (await readDraft(reviewDraftKey(uid, await weekOn(begun)))) !== null)
  const { data: week } = useLoad(`review-week:${day}:${asked}`, () => weekOn(day))
  if (!week) return <Page header={<PageHeader title="Weekly review" onBack={leave} />} />
  return <WeekReview key={`${uid} ${week}`} uid={uid} day={day} week={week} />
}

function WeekReview({ uid, day, week }: { uid: string; day: string; week: string }) {
  const look = useNotebook()
  const review = useReview(uid, day, week)
  // Whoever left while it was being saved comes back to the button that saves it.
  const [{ step, from }, setStep] = useState(() => {
    const first = review.isSaving || review.action.error !== null ? 3 : 1
    return { step: first, from: first }
  })
  const { load, ready, missing, isSaved, isSaving, goals } = review
  const isOpen = ready && !isSaved
  const to = (next: number) => {
    endTaps()
    setStep({ step: next, from: step })
  }
  const back = () => to(step - 1)
  useStepBack(isOpen && step > 1, back)

  // Twice as large, the words would break those of the title.
  const isLarge = useFontScale() > 1.5
  const title = ['Your week', goals.length > 0 ? 'Your plans and team goals' : 'Your plans', 'Next week'][step - 1]
  return (
    <Page
      bare
      header={
        <PageHeader
          title="Weekly review"
          eyebrow={weekLabel(week)}
          onBack={leave}
          right={isOpen && <Soft size={13} text={isLarge ? `${step}/3` : `Step ${step} of 3`} />}
        />
      }
      error={isOpen ? review.action.error : null}
      foot={
        isOpen && (
          <ButtonRow>
            {step > 1 ? <QuietButton label="Back" disabled={isSaving} onPress={back} /> : <View />}
            {step < 3 ? (
              <PrintedButton label="Next" onPress={() => to(step + 1)} />
            ) : (
              <PrintedButton label="Save the week" loading={isSaving} onPress={review.save} />
            )}
          </ButtonRow>
        )
      }
    >
      <PageBody
        key={isSaved ? 'saved' : step}
        load={load}
        failed="Couldn't load your week"
        keyboardShouldPersistTaps="handled"
        waiting={[110, 160].map((height) => <SkeletonCard key={height} height={height} />)}
      >
        {missing && (
          <EmptyState
            icon="stats-chart-outline"
            title="Nothing to look back on yet"
            subtitle="Your weekly review will be here at the end of the week."
          />
        )}
        {isSaved && <Saved />}
        {isOpen && (
          <Animated.View
            key={step}
            entering={from === step ? undefined : from < step ? stepIn() : stepBack()}
            style={isSaving && styles.still}
          >
            <Text role="heading" aria-level={2} style={face(look, 'bold', 20, styles.title)}>
              {title}
            </Text>
            {step === 1 && <WeekStep review={review} />}
            {step === 2 && <PlansStep review={review} />}
            {step === 3 && <NextStep review={review} />}
          </Animated.View>
        )}
      </PageBody>
    </Page>
  )
}

function Saved() {
  const look = useNotebook()
  return (
    <View aria-live="polite" style={styles.saved}>
      <Text style={styles.leaf}>🌿</Text>
      <Text style={face(look, 'bold', 19, { lineHeight: 25, textAlign: 'center' })}>Saved. See you next week.</Text>
      <QuietButton label="Back" onPress={leave} />
    </View>
  )
}

const styles = StyleSheet.create({
  title: { lineHeight: 26, letterSpacing: -0.3, marginTop: 4, marginBottom: 12 },
  still: { pointerEvents: 'none' },
  saved: { alignItems: 'center', gap: 14, paddingTop: 96 },
  leaf: { fontSize: 44, lineHeight: 56 },
})
