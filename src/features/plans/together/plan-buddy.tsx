import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { withValue } from '@/core/data/answer'
import { useLoad } from '@/core/data/use-load'
import { useToday } from '@/core/day/use-today'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { showDialog } from '@/platform/dialog'
import { Avatar } from '@/ui/avatar'
import { Gliding, Sheet } from '@/ui/motion-kit'
import { Card, CardHead, QuietButton } from '@/ui/notebook-kit'
import { type Action, ErrorLine, LinkText, Soft, useAction } from '@/ui/screen-kit'
import { LoadError } from '@/ui/states'
import {
  type Buddy,
  type BuddyCandidate,
  inviteBuddy,
  loadBuddyView,
  loadPlanBuddies,
  removeBuddy,
} from './buddies-store'
import { BuddyPicker } from './buddy-picker'
import type { BuddyView } from './buddy-rules'
import { BuddyViewCard } from './buddy-view-card'

const MOST = 3

type Props = { planId: string; canEdit: boolean; isOver: boolean; memberIds: string[] }

/** For who leads a plan: the people who look on at it. A finished one stands on nobody's list, so nobody is asked there. */
export function PlanBuddy({ planId, canEdit, isOver, memberIds }: Props) {
  const today = useToday()
  const load = useLoad(
    canEdit ? `plan-buddies:${planId}` : null,
    () => loadPlanBuddies(planId),
    ['plan_buddy_invites', 'blocks'],
    `plan-buddies:${planId}`,
  )
  const action = useAction({ form: `plan buddies ${planId}` })
  const [note, setNote] = useState<string | null>(null)
  const [picking, setPicking] = useState(false)
  const [view, setView] = useState<BuddyView | null>(null)
  const [viewing, setViewing] = useState(false)

  const { data, failed } = load
  if (!canEdit || data?.state === 'missing' || (!data && !failed)) return null
  const buddies = data?.value ?? []

  const begin = () => {
    action.say(null)
    setNote(null)
  }
  const ask = (person: BuddyCandidate) => {
    begin()
    const invite = async () => {
      const { isAsked, message } = await inviteBuddy(planId, person)
      if (!isAsked) return message
      setNote(message)
      return null
    }
    const asked = { ...person, isPending: true }
    void action.run(person.id, invite, {
      after: () =>
        load.change((now) => withValue(now, (value) => [...value.filter(({ id }) => id !== person.id), asked])),
      close: () => setPicking(false),
    })
  }
  const remove = ({ id, name, isPending }: Buddy) =>
    showDialog({
      title: isPending ? `Take back the ask to ${name}?` : `Remove ${name} as your buddy?`,
      message: 'They stop seeing this plan at once.',
      buttons: [
        { text: 'Keep', style: 'cancel' },
        {
          text: 'Remove',
          style: 'destructive',
          onPress: () => {
            begin()
            void action.run(id, () => removeBuddy(planId, id), {
              failed: "Couldn't remove. Check your connection and try again.",
              after: () => {
                load.change((now) => withValue(now, (value) => value.filter((one) => one.id !== id)))
                // Whoever has come back meanwhile finds them there until the list is loaded anew.
                return load.reload()
              },
            })
          },
        },
      ],
    })
  const show = () => {
    begin()
    const open = async () => {
      const answer = await loadBuddyView(planId)
      if (answer.state !== 'ready' || !answer.value) return false
      setView(answer.value)
      return true
    }
    const failed = "Couldn't show it just now. Try again."
    void action.run('view', open, { failed, feel: 'none', open: () => setViewing(true) })
  }
  return (
    <Card style={styles.card}>
      <CardHead title="Buddy" />
      <Soft text="Someone you know who sees this plan's bar, your when, then line and a week of ticks. If it goes quiet for a few days, they get a nudge to send you a note." />
      {failed && !load.savedAt && <LoadError compact onRetry={load.reload} />}
      {buddies.map((buddy) => (
        <BuddyRow key={buddy.id} buddy={buddy} action={action} onRemove={() => remove(buddy)} />
      ))}
      {note && (
        <View aria-live="polite">
          <Soft text={note} />
        </View>
      )}
      {!picking && <ErrorLine text={action.error} />}
      <View style={styles.ways}>
        {data && !isOver && buddies.length < MOST && (
          <QuietButton
            label={buddies.length === 0 ? 'Add a buddy' : 'Ask another'}
            disabled={action.busy !== null}
            onPress={() => {
              begin()
              setPicking(true)
            }}
          />
        )}
        <LinkText label="See what a buddy sees" disabled={action.busy !== null} onPress={show} style={styles.beside} />
      </View>
      <BuddyPicker
        visible={picking}
        onClose={() => {
          action.say(null)
          setPicking(false)
        }}
        taken={[...memberIds, ...buddies.map(({ id }) => id)]}
        busyId={action.busy}
        onAsk={ask}
        error={action.error}
      />
      <Sheet visible={viewing} onClose={() => setViewing(false)}>
        {view && <BuddyViewCard preview view={view} today={today} />}
      </Sheet>
    </Card>
  )
}

function BuddyRow({ buddy, action, onRemove }: { buddy: Buddy; action: Action; onRemove: () => void }) {
  const look = useNotebook()
  const { id, name, avatarUrl, avatarMark, isPending } = buddy
  return (
    <Gliding style={styles.row}>
      <Avatar url={avatarUrl} mark={avatarMark} name={name} />
      <View style={styles.words}>
        <Text numberOfLines={2} style={face(look, 'semibold', 15, { lineHeight: 20 })}>
          {name}
        </Text>
        <Soft size={13} text={isPending ? 'Asked, not answered yet' : 'Your buddy'} />
      </View>
      <LinkText
        tone="quiet"
        label={action.busy === id ? '…' : 'Remove'}
        spoken={`Remove ${name}`}
        disabled={action.busy !== null}
        onPress={onRemove}
        style={styles.beside}
      />
    </Gliding>
  )
}

const styles = StyleSheet.create({
  card: { gap: 12 },
  row: { flexDirection: 'row', alignItems: 'center', gap: 12, minHeight: 44 },
  words: { flex: 1, gap: 1 },
  beside: { alignSelf: 'center' },
  ways: { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center', columnGap: 16, rowGap: 12 },
})
