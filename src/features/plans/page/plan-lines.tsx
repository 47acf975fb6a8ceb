import { useState } from 'react'
import { StyleSheet, View } from 'react-native'
import { isSame } from '@/core/data/same'
import { useChanges } from '@/core/data/use-changes'
import { heldWhile, useHeld } from '@/core/data/use-held'
import { dateWords } from '@/core/date-words'
import { face, useNotebook } from '@/core/look/notebook'
import { Text } from '@/core/look/text'
import { changeRests, savePlanExtras } from '@/features/plan-rows/plans-store'
import { addRest, endRest, type PlanRest, restOn } from '@/features/plan-rows/rests-rules'
import { Card, CardHead, Chip, PrintedButton, QuietButton, Rule } from '@/ui/notebook-kit'
import { Pressable } from '@/ui/pressable'
import { ChipRow, ErrorLine, Field, LinkText, OtherVersion, Soft, useAction } from '@/ui/screen-kit'
import { NOT_SAVED } from './not-saved'
import type { ShownPage } from './use-plan-page'

const MAX_LINE = 200

const REST_CHOICES = [
  { days: 3, label: '3 days' },
  { days: 7, label: 'A week' },
  { days: 14, label: '2 weeks' },
]

/** When the plan is worked on, what helps when that gets hard, and the days on which it rests. */
export function PlanLines({ state }: { state: ShownPage }) {
  const look = useNotebook()
  const { page, status, today, canEdit } = state
  const { rests } = page.plan
  const key = `wendlow:plan-lines:draft:${state.uid}:${page.plan.id}`
  const action = useAction({ form: key })
  const restKey = `${key}:rest`
  const resting = useAction({ form: restKey })
  const form = useChanges(key, { ifThen: page.plan.ifThen ?? '', obstaclePlan: page.plan.obstaclePlan ?? '' })
  // What was saved just now stands in the form before the plan is loaded anew.
  const [ifThen, obstaclePlan] = [form.value.ifThen.trim(), form.value.obstaclePlan.trim()]
  const [open, setOpen] = useState(false)
  const sentRests = useHeld<PlanRest[]>(restKey, () => [])
  const typed = (open || Object.keys(form.changes).length > 0) && canEdit ? form.value : null
  const running = status === 'active' || status === 'not_started'
  const rest = restOn(rests, today)
  const hasLine = !!ifThen || !!obstaclePlan
  if (!hasLine && !rest && !typed && !(canEdit && running)) return null

  const startEdit = () => {
    action.say(null)
    resting.say(null)
    setOpen(true)
  }
  const cancel = () => {
    action.say(null)
    setOpen(false)
    void form.drop()
  }
  const saveLines = () =>
    action.run('lines', () => form.save((changes, seen) => savePlanExtras(page.plan.id, changes, seen)), {
      failed: NOT_SAVED,
      close: () => setOpen(false),
    })
  const rested = (key: string, change: (rests: PlanRest[]) => PlanRest[]) => {
    const save = async () => {
      const saved = await changeRests(page.plan.id, change)
      if (saved.state === 'ready') state.showPlan({ rests: saved.value })
      return saved
    }
    return heldWhile(restKey, sentRests, () => resting.run(key, save, { failed: NOT_SAVED }))
  }
  /** One that was sent before and got no answer may stand there: this takes its place, and doesn't only make it longer. */
  const restFor = (days: number) =>
    rested(String(days), (now) => {
      const others = now.filter((stored) => !sentRests.some((sent) => isSame(sent, stored)))
      const next = addRest(others, today, days, state.uid)
      // Somebody else's that covers today only gets longer: it stays theirs.
      if (next.length > others.length) sentRests.push(...next.filter(({ from }) => from === today))
      return next
    })

  return (
    <Card style={styles.card}>
      <CardHead
        title="How this plan happens"
        end={
          canEdit &&
          !typed && (
            <LinkText
              label={hasLine ? 'Change' : 'Add'}
              spoken={hasLine ? 'Change how this plan happens' : 'Add how this plan happens'}
              onPress={startEdit}
            />
          )
        }
      />
      {rest && (
        <View style={styles.rest}>
          <Text style={face(look, 'medium', 14.5, { ...styles.fills, lineHeight: 21 })}>
            🌙 Resting until {dateWords(rest.to, 'shortDay')}. The plan waits for you.
          </Text>
          {canEdit && (
            <LinkText
              label={resting.busy === 'end' ? 'Ending…' : 'End rest'}
              disabled={resting.busy !== null}
              onPress={() => void rested('end', (now) => endRest(now, today))}
            />
          )}
        </View>
      )}
      {typed ? (
        <View style={styles.form}>
          <Field
            label="When, then"
            placeholder="When I finish work, I will walk 20 minutes"
            multiline
            submitBehavior="blurAndSubmit"
            value={typed.ifThen}
            maxLength={MAX_LINE}
            onChangeText={(next) => form.change({ ifThen: next.replaceAll('\n', ' ') })}
          />
          <Field
            label="If it gets hard"
            placeholder="If it rains, then I will do the 10 minute stretch"
            multiline
            submitBehavior="blurAndSubmit"
            value={typed.obstaclePlan}
            maxLength={MAX_LINE}
            onChangeText={(next) => form.change({ obstaclePlan: next.replaceAll('\n', ' ') })}
          />
          <OtherVersion
            form={form}
            action={action}
            by={page.members.length > 1 ? 'somebody else' : 'another phone'}
            says={{ ifThen: true, obstaclePlan: 'If it gets hard' }}
          />
          <View style={styles.buttons}>
            <QuietButton label="Cancel" disabled={action.busy !== null} onPress={cancel} style={styles.button} />
            <PrintedButton
              label="Save"
              loading={action.busy !== null}
              onPress={() => void saveLines()}
              style={styles.button}
            />
          </View>
        </View>
      ) : (
        <>
          {!!ifThen && <Text style={face(look, 'medium', 15.5, { lineHeight: 22 })}>{ifThen}</Text>}
          {!!obstaclePlan && (
            <Text style={face(look, 'regular', 14.5, { lineHeight: 21, fontStyle: 'italic', color: look.inkSoft })}>
              {obstaclePlan}
            </Text>
          )}
          {!hasLine && canEdit && running && (
            <Pressable role="button" onPress={startEdit} style={({ pressed }) => pressed && styles.pressed}>
              <Soft text="Add a when, then line: “When I finish work, I will walk 20 minutes.” Plans with a when and a then are kept far more often." />
            </Pressable>
          )}
          {canEdit && status === 'active' && !rest && (
            <RestOffer shared={page.members.length > 1} busy={resting.busy} onChoose={restFor} />
          )}
        </>
      )}
      <ErrorLine text={action.error ?? resting.error} />
    </Card>
  )
}

type OfferProps = { shared: boolean; busy: string | null; onChoose: (days: number) => Promise<boolean> }

function RestOffer({ shared, busy, onChoose }: OfferProps) {
  const [open, setOpen] = useState(false)
  return (
    <>
      <Rule />
      {open ? (
        <View style={styles.offer}>
          <Soft
            text={`From today. The plan's days pause and its end moves out, so nothing resets. Habits still count day by day as usual.${shared ? ' This pauses the plan for everyone in it.' : ''}`}
          />
          <ChipRow>
            {REST_CHOICES.map(({ days, label }) => (
              <Chip
                key={days}
                label={label}
                saving={busy === String(days)}
                disabled={busy !== null}
                onPress={() => void onChoose(days)}
              />
            ))}
            <LinkText
              label="Cancel"
              tone="quiet"
              disabled={busy !== null}
              onPress={() => setOpen(false)}
              style={styles.cancel}
            />
          </ChipRow>
        </View>
      ) : (
        <LinkText label="Rest this plan for a few days" tone="quiet" onPress={() => setOpen(true)} />
      )}
    </>
  )
}

const styles = StyleSheet.create({
  card: { gap: 8 },
  fills: { flex: 1 },
  rest: { flexDirection: 'row', alignItems: 'center', gap: 12 },
  form: { marginTop: 6 },
  buttons: { flexDirection: 'row', gap: 10 },
  button: { flex: 1 },
  offer: { gap: 12 },
  cancel: { alignSelf: 'center', marginLeft: 4 },
  pressed: { opacity: 0.6 },
})
