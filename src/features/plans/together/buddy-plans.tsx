import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { within } from '@/core/cut-text'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { hasPath } from '@/core/paths'
import { useUserId } from '@/core/session/session'
import { showDialog } from '@/platform/dialog'
import { useFontScale } from '@/platform/text-size'
import { Avatar } from '@/ui/avatar'
import { tap } from '@/ui/haptics'
import { Gliding, rise, Sheet } from '@/ui/motion-kit'
import { Card, CardHead, InkAction, QuietButton } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { type Action, ErrorLine, go, LinkText, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  answerInvite,
  type BuddyPlan,
  loadBuddyView,
  loadMyBuddyPlans,
  loadQuietPlans,
  removeBuddy,
} from './buddies-store'
import type { BuddyView } from './buddy-rules'
import { BuddyViewCard } from './buddy-view-card'

const letterTo = (personId: string) => `/letters?to=${personId}`

/** Other people's plans on which one is a buddy, or is asked to be. */
export function BuddyPlans() {
  const uid = useUserId()
  const today = useToday()
  const load = useLoad(uid && `buddy-plans:${uid}`, loadMyBuddyPlans, ['plan_buddy_invites', 'blocks'], 'buddy-plans')
  const plans = load.data?.state === 'ready' ? load.data.value : []
  const isBuddy = plans.some(({ isPending }) => !isPending)
  const quiet = useLoad(isBuddy ? `buddy-quiet:${uid}:${today}` : null, loadQuietPlans, ['plan_buddy_invites']).data
  const quietIds = quiet?.state === 'ready' ? quiet.value.map(({ planId }) => planId) : []
  const action = useAction({ form: `buddy plans ${uid}` })
  const [view, setView] = useState<BuddyView | null>(null)
  const [viewing, setViewing] = useState(false)

  if (load.data?.state === 'missing') return null

  const change = (update: (plans: BuddyPlan[]) => BuddyPlan[]) => load.change((now) => withValue(now, update))
  const drop = (planId: string) => change((now) => now.filter((plan) => plan.planId !== planId))

  const answer = ({ planId }: BuddyPlan, accept: boolean) => {
    const send = async () => {
      const word = await answerInvite(planId, accept)
      if (word === 'failed') return "That didn't go through. Check your connection and try again."
      if (word === 'accepted') {
        change((now) => now.map((plan) => (plan.planId === planId ? { ...plan, isPending: false } : plan)))
        return null
      }
      drop(planId)
      return word === 'declined' ? null : 'That ask is no longer open.'
    }
    // Whoever has come back meanwhile finds the ask open until the list is loaded anew.
    void action.run(accept ? planId : `not ${planId}`, send, { after: load.reload })
  }
  const open = ({ planId }: BuddyPlan) => {
    const show = async () => {
      const found = await loadBuddyView(planId)
      if (found.state !== 'ready') return false
      if (!found.value) {
        drop(planId)
        return 'That plan is no longer shared with you.'
      }
      setView(found.value)
      return true
    }
    const failed = "Couldn't open it just now. Try again."
    void action.run(`view ${planId}`, show, { failed, feel: 'none', open: () => setViewing(true) })
  }
  const stepBack = ({ id, ownerName }: BuddyView) =>
    showDialog({
      title: 'Stop being a buddy on this plan?',
      message: `${within(ownerName)} is not told.`,
      buttons: [
        { text: 'Stay', style: 'cancel' },
        {
          text: 'Step back',
          style: 'destructive',
          onPress: () =>
            void action.run('step back', () => removeBuddy(id, uid), {
              failed: "Couldn't step back just now. Try again.",
              after: () => drop(id),
              close: () => setViewing(false),
            }),
        },
      ],
    })
  return (
    <>
      {(plans.length > 0 || (load.failed && !load.data) || (action.error && !viewing)) && (
        <Gliding entering={rise()}>
          <Card style={styles.card}>
            <CardHead title="Plans you buddy on" />
            {load.failed && !load.savedAt && <LoadError compact onRetry={load.reload} />}
            {plans.map((plan) => (
              <PlanRow
                key={plan.planId}
                plan={plan}
                isQuiet={quietIds.includes(plan.planId)}
                action={action}
                onAnswer={(accept) => answer(plan, accept)}
                onOpen={() => open(plan)}
              />
            ))}
            {!viewing && <ErrorLine text={action.error} />}
          </Card>
        </Gliding>
      )}
      <Sheet
        visible={viewing}
        onClose={() => {
          action.say(null)
          setViewing(false)
        }}
        error={action.error}
      >
        {view && (
          <>
            <BuddyViewCard view={view} today={today} />
            <View style={styles.ways}>
              {hasPath('/letters') && (
                <QuietButton
                  label={`Write to ${view.ownerName}`}
                  onPress={() => {
                    setViewing(false)
                    go(letterTo(view.ownerId))
                  }}
                />
              )}
              <LinkText
                tone="quiet"
                label="Step back"
                disabled={action.busy !== null}
                onPress={() => stepBack(view)}
                style={styles.beside}
              />
            </View>
          </>
        )}
      </Sheet>
    </>
  )
}

type RowProps = {
  plan: BuddyPlan
  isQuiet: boolean
  action: Action
  onAnswer: (accept: boolean) => void
  onOpen: () => void
}

function statusOf({ ownerName, isPending }: BuddyPlan, isQuiet: boolean): string {
  const name = within(ownerName)
  if (isPending) return `${name} asked you to be a buddy`
  return isQuiet ? `${name}'s plan has been quiet for a few days` : `${name}'s plan`
}

/** With less room for the words, the buttons go below them. */
const NARROWEST = 100

function PlanRow({ plan, isQuiet, action, onAnswer, onOpen }: RowProps) {
  const look = useNotebook()
  const fontScale = useFontScale()
  const { planId, title, ownerId, ownerName, ownerAvatar, ownerMark, isPending } = plan
  const busy = action.busy !== null
  const words = (
    <>
      <Text numberOfLines={1} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
        {title}
      </Text>
      <Text style={face(look, 'regular', 13, { lineHeight: 18, color: look.inkSoft })}>{statusOf(plan, isQuiet)}</Text>
    </>
  )
  return (
    <Gliding style={styles.row}>
      <View style={[styles.plan, { minWidth: 52 + NARROWEST * fontScale }]}>
        <Avatar url={ownerAvatar} mark={ownerMark} name={ownerName} />
        {isPending ? (
          <View style={styles.words}>
            {words}
            <View style={styles.answers}>
              <InkAction
                once
                label="Yes"
                spoken={`Yes, be a buddy on ${title}`}
                busy={action.busy === planId}
                disabled={busy}
                onPress={() => onAnswer(true)}
              />
              <LinkText
                once
                tone="quiet"
                label="Not this time"
                disabled={busy}
                onPress={() => onAnswer(false)}
                style={styles.beside}
              />
            </View>
          </View>
        ) : (
          <Pressable
            role="button"
            disabled={busy}
            onPress={() => {
              tap()
              onOpen()
            }}
            style={({ pressed }) => [styles.words, pressed && styles.pressed]}
          >
            {words}
          </Pressable>
        )}
      </View>
      {!isPending &&
        (isQuiet && hasPath('/letters') ? (
          <LinkText
            label="Send a note"
            spoken={`Send ${ownerName} a note`}
            onPress={() => go(letterTo(ownerId))}
            style={styles.beside}
          />
        ) : (
          <LinkText label="See it" spoken={`See ${title}`} disabled={busy} onPress={onOpen} style={styles.beside} />
        ))}
    </Gliding>
  )
}

const styles = StyleSheet.create({
  card: { gap: 14 },
  row: { minHeight: 44, flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 12, rowGap: 8 },
  plan: { flex: 1, flexDirection: 'row', alignItems: 'flex-start', gap: 12 },
  words: { flex: 1, gap: 1 },
  pressed: { opacity: 0.7 },
  answers: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 14, rowGap: 8, marginTop: 8 },
  beside: { alignSelf: 'center' },
  ways: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 18, rowGap: 12, marginTop: 20 },
})
