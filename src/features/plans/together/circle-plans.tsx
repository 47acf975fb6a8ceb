import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { dateWords } from '@/core/date-words'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { useUserId } from '@/core/session/session'
import { Gliding } from '@/ui/motion/gliding'
import { rise } from '@/ui/motion-kit'
import { Card, PrintedButton } from '@/ui/notebook-kit'
import { ErrorLine, go, SectionLabel, useAction } from '@/ui/screen-kit'
import { type JoinablePlan, joinCirclePlan, loadJoinablePlans } from './circle-plans-store'

/** Plans that others offer to one's circles. */
export function CirclePlans() {
  const uid = useUserId()
  const today = useToday()
  const { data, change } = useLoad(uid && `circle-plans:${uid}:${today}`, () => loadJoinablePlans(today), [
    'plans',
    'plan_members',
    'circle_members',
    'blocks',
  ])
  const action = useAction({ form: `circle plans ${uid}` })
  const plans = data?.state === 'ready' ? data.value : []
  if (plans.length === 0 && !action.error) return null

  const join = ({ id }: JoinablePlan) =>
    void action.run(id, () => joinCirclePlan(id, uid), {
      after: () => change((now) => withValue(now, (value) => value.filter((plan) => plan.id !== id))),
      open: () => go(`/plan/${id}`),
    })
  return (
    <Gliding entering={rise()} style={styles.offers}>
      {plans.length > 0 && <SectionLabel text="From your circles" />}
      {plans.map((plan) => (
        <Offer
          key={plan.id}
          plan={plan}
          isJoining={action.busy === plan.id}
          disabled={action.busy !== null}
          onJoin={() => join(plan)}
        />
      ))}
      <ErrorLine text={action.error} />
    </Gliding>
  )
}

type OfferProps = { plan: JoinablePlan; isJoining: boolean; disabled: boolean; onJoin: () => void }

function Offer({ plan, isJoining, disabled, onJoin }: OfferProps) {
  const look = useNotebook()
  const { title, description, ownerName, circleName, durationDays, startDate } = plan
  const days = `${durationDays} ${durationDays === 1 ? 'day' : 'days'}`
  return (
    <Card style={styles.card}>
      <View style={styles.words}>
        <Text numberOfLines={2} style={face(look, 'semibold', 16, { lineHeight: 22 })}>
          {title}
        </Text>
        <Text numberOfLines={2} style={face(look, 'regular', 13.5, { lineHeight: 19, color: look.inkSoft })}>
          {`${within(ownerName)} offered it to ${within(circleName)}. ${days} from ${dateWords(startDate, 'date')}.`}
        </Text>
      </View>
      {!!description && (
        <Text numberOfLines={3} style={face(look, 'regular', 14, { lineHeight: 20 })}>
          {description}
        </Text>
      )}
      <PrintedButton small label="Join this plan" loading={isJoining} disabled={disabled} onPress={onJoin} />
    </Card>
  )
}

const styles = StyleSheet.create({
  // One's own plans follow, without a heading.
  offers: { marginBottom: 14 },
  card: { gap: 12 },
  words: { gap: 4 },
})
