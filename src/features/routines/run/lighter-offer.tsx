import { StyleSheet, View } from 'react-native'
import { shortDay } from '@/core/days'
import { isMood, MOOD_LABEL } from '@/features/moods/mood-rules'
import { Card, PrintedButton, QuietButton } from '@/ui/notebook-kit'
import { Soft } from '@/ui/screen-kit'

type Props = {
  /** Why it is offered: how the day's page feels, or until when somebody asked for it. */
  mood: string | null
  hard: boolean
  until: string | null
  steps: number
  onLighter: () => void
  onAll: () => void
}

/** Offers the few steps that were kept for hard days. */
export function LighterOffer({ mood, hard, until, steps, onLighter, onAll }: Props) {
  const reason = !hard
    ? `You asked for lighter days until ${shortDay(until ?? '')}.`
    : isMood(mood)
      ? `Your page says you're feeling ${MOOD_LABEL[mood].toLowerCase()} today.`
      : 'Your page says today is a hard one.'
  return (
    <Card>
      <Soft
        text={`${reason} You could do just the ${steps === 1 ? 'one step' : `${steps} steps`} you kept for hard days.`}
      />
      <View style={styles.buttons}>
        <PrintedButton small label="Lighter version" onPress={onLighter} />
        <QuietButton label="All steps" onPress={onAll} />
      </View>
    </Card>
  )
}

const styles = StyleSheet.create({
  buttons: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', gap: 10, marginTop: 14 },
})
